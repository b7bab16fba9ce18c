import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto'

import { Hono } from 'hono'

import type { OssUploadCredentials } from '../src/utils/api/upload'
import { area, ok, refuse, signedIn } from './http'
import { drawPicture } from './pictures'

const SCENES = ['avatar', 'pet', 'community', 'im']
const MOST_BYTES = 15 * 1024 * 1024

const secret = randomBytes(32)
const stored = new Map<string, { type: string; bytes: ArrayBuffer }>()

const signature = (policy: string) => createHmac('sha256', secret).update(policy).digest('hex')

async function store(key: string, file: Blob) {
  stored.set(key, { type: file.type.startsWith('image/') ? file.type : 'image/jpeg', bytes: await file.arrayBuffer() })
}

/** Keeps a picture that the service has drawn itself; answers its address, which nobody can guess. */
export function keepDrawing(folder: string, svg: string): string {
  const key = `${folder}/${randomUUID()}.svg`
  stored.set(key, { type: 'image/svg+xml', bytes: new TextEncoder().encode(svg).buffer })
  return `/uploads/${key}`
}

/** Permission to put one file in the object storage, and the pictures that the service itself takes. */
export const uploads = area()

uploads.get('/upload/oss-credentials', signedIn, call => {
  const { scene = '', filename = '', content_type: contentType } = call.req.query()
  if (!SCENES.includes(scene)) refuse(400, 'INVALID_SCENE', '不支持的上传类型')
  const ending = /\.[a-z0-9]{1,5}$/i.exec(filename)?.[0].toLowerCase() ?? ''
  const objectKey = `${scene}/${randomUUID()}${ending}`
  const policy = Buffer.from(JSON.stringify({ key: objectKey, expiresAt: Date.now() + 600_000 })).toString('base64url')
  return ok<OssUploadCredentials>(call, {
    objectKey,
    uploadUrl: `${new URL(call.req.url).origin}/uploads`,
    policy,
    x_oss_signature: signature(policy),
    x_oss_credential: 'local',
    x_oss_date: new Date().toISOString(),
    x_oss_signature_version: 'LOCAL-HMAC-SHA256',
    contentType,
  })
})

uploads.post('/upload/review-image', signedIn, async call => {
  const form = await call.req.formData().catch(() => null)
  const file = form?.get('file')
  if (!(file instanceof Blob) || !file.type.startsWith('image/')) return refuse(400, 'INVALID_PICTURE', '请选择图片')
  if (file.size > MOST_BYTES) refuse(400, 'PICTURE_TOO_LARGE', '图片不能超过15MB')
  const key = `review/${randomUUID()}`
  await store(key, file)
  return ok<{ url: string }>(call, { url: `/uploads/${key}` })
})

/** The object storage: takes a signed form and serves the file under its key. Sample pictures are drawn on demand. */
export const objectStorage = new Hono()

objectStorage.post('/uploads', async call => {
  const form = await call.req.formData().catch(() => new FormData())
  const policy = String(form.get('policy') ?? '')
  const given = Buffer.from(String(form.get('x-oss-signature') ?? ''))
  const expected = Buffer.from(signature(policy))
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return call.text('SignatureDoesNotMatch', 403)

  const allowed = JSON.parse(Buffer.from(policy, 'base64url').toString()) as { key: string; expiresAt: number }
  const file = form.get('file')
  if (allowed.key !== form.get('key') || allowed.expiresAt < Date.now()) return call.text('AccessDenied', 403)
  if (!(file instanceof Blob) || file.size > MOST_BYTES) return call.text('EntityTooLarge', 400)
  await store(allowed.key, file)
  return call.body(null, 204)
})

// A picture may hold anything that its sender put in it, so it never runs as a page of the app.
const PICTURE_ONLY = {
  'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
  'X-Content-Type-Options': 'nosniff',
}

/** Fixed pictures of the app, by the names that it knows. */
const FIXED: Record<string, string> = { 'app/xn_cat.png': 'pets/cat-1.svg', 'app/xn_dog.png': 'pets/dog-1.svg' }

objectStorage.get('/uploads/:path{.+}', call => {
  const path = FIXED[call.req.param('path')] ?? call.req.param('path')
  const file = stored.get(path)
  if (file)
    return call.body(file.bytes, 200, { ...PICTURE_ONLY, 'Content-Type': file.type, 'Cache-Control': 'max-age=31536000, immutable' })
  const drawing = drawPicture(path)
  if (!drawing) return call.text('NoSuchKey', 404)
  return call.body(drawing, 200, { ...PICTURE_ONLY, 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' })
})
