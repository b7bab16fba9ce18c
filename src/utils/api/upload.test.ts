import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

type App = Awaited<ReturnType<typeof startApp>>

const text = (body: string, status = 200) => new Response(body, { status })

async function open(signedIn?: string) {
  const app = await startApp({ signedIn, answers: { 'GET /app/loading': () => new Promise(() => {}) } })
  const { keepFile } = await import('@/phone/browser/files')
  const photo = (type = 'image/png') => keepFile(new Blob(['picture'], { type }))
  return { ...app, photo, uploads: await import('./upload') }
}

const message = (upload: Promise<unknown>) =>
  upload.then(
    () => 'sent',
    (error: Error) => error.message,
  )

const formOf = (app: App, path: string) => [...(app.requests('POST', path).at(-1)!.body as FormData)]

it('sends a file to the backend as the signed-in user, and tells how far it is', async () => {
  const app = await open('艾米')
  const progress: number[] = []
  for (const url of ['upload/review-image', '/api/upload/review-image', 'HTTP://localhost:3000/api/upload/review-image']) {
    const options = {
      url,
      filePath: app.photo(),
      formData: { side: 'front' },
      onProgress: (percent: number) => void progress.push(percent),
    }
    const { url: stored } = await app.uploads.uploadFileToServer<{ url: string }>(options)
    expect(await (await app.phone.request({ url: stored })).data).toBe('picture')
  }
  expect(progress).toEqual([100, 100, 100])
  expect(formOf(app, '/upload/review-image').map(([name]) => name)).toEqual(['side', 'file'])
  expect(app.requests('POST', '/upload/review-image')[0]!.header.get('x-client-platform')).toBe('android')
})

it.each(['/uploads', '/upload/review-image'])('hands no picture to whoever has signed in while it went to %s', async url => {
  const app = await open('艾米')
  const storage = app.hold(`POST ${url}`)
  const { uploadPetImage, uploadFileToServer } = app.uploads
  const stored = message(url === '/uploads' ? uploadPetImage(app.photo()) : uploadFileToServer({ url, filePath: app.photo() }))
  await storage.arrived
  await app.signInAnew('13800000002')
  storage.release()
  expect(await stored).toBe('登录状态已变化')
})

it('says why a file did not reach the backend', async () => {
  const app = await open('艾米')
  const send = (options = {}) => message(app.uploads.uploadFileToServer({ url: '/upload/x', filePath: app.photo(), ...options }))
  expect(await send({ filePath: '' })).toBe('文件路径不能为空')
  expect(await send({ url: ' ' })).toBe('上传地址不能为空')
  const cases: [() => unknown, string][] = [
    [() => refusal(200, 'TOO_DARK', '照片太暗了'), '照片太暗了'],
    [() => text('{}'), '上传失败'],
    [() => text('<html>'), '解析上传响应失败'],
    [() => text('{"success":true}', 201), '上传失败，状态码：201'],
    [() => new Error('offline'), 'uploadFile:fail offline'],
  ]
  for (const [answer, expected] of cases) {
    app.answer('POST /upload/x', answer)
    expect(await send()).toBe(expected)
  }
  app.answer('POST /upload/x', () => text('{"success":true}', 201))
  expect(await send({ successStatusCodes: [200, 201] })).toBe('sent')
})

it('sends nothing of a guest, unless the backend takes it from anybody', async () => {
  const app = await open()
  const options = { url: '/upload/x', filePath: app.photo() }
  expect(await message(app.uploads.uploadFileToServer(options))).toBe('未登录，无法上传文件')
  expect(app.requests('POST', '/upload/x')).toEqual([])
  app.answer('POST /upload/x', () => ({ id: 1 }))
  expect(await app.uploads.uploadFileToServer({ ...options, requireAuth: false })).toEqual({ id: 1 })
  expect(app.requests('POST', '/upload/x')[0]!.header.has('authorization')).toBe(false)
})

it('puts pictures in the object storage under their own type', async () => {
  const app = await open('艾米')
  const { url, fileName, scene } = await app.uploads.uploadPetImage(app.photo())
  expect({ scene, endsWith: url.endsWith(`/uploads/${fileName}`), fileName }).toEqual({
    scene: 'pet',
    endsWith: true,
    fileName: expect.stringMatching(/^pet\/.+\.png$/),
  })
  expect(app.requests('GET', '/upload/oss-credentials')[0]!.query).toMatchObject({ scene: 'pet', content_type: 'image/png' })
  expect((await app.phone.request({ url })).data).toBe('picture')
  expect(app.requests('POST', '/uploads')[0]!.header.has('authorization')).toBe(false)
  expect(formOf(app, '/uploads').slice(-2)).toEqual([['key', fileName], ['file', expect.any(File)]]) // prettier-ignore
})

it("takes only the storage's own word for a stored picture", async () => {
  const app = await open('艾米')
  const cases: [string, () => unknown, string][] = [
    ['POST /uploads', () => text('', 200), 'OSS上传失败，状态码：200'],
    ['POST /uploads', () => new Error('offline'), 'uploadFile:fail offline'],
    ['GET /upload/oss-credentials', () => ({ objectKey: ' ' }), 'OSS上传凭证缺少 objectKey'],
    ['GET /upload/oss-credentials', () => null, 'OSS上传凭证缺少 objectKey'],
  ]
  for (const [call, answer, expected] of cases) {
    app.answer(call, answer)
    expect(await message(app.uploads.uploadAvatarImage(app.photo()))).toBe(expected)
  }
})
