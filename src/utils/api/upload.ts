import { backendUrl } from '@/config/settings'
import { log, phone, words, type UploadOptions } from '@/phone'
import { buildClientHeaders } from '@/utils/device/platform'
import { withQuery } from '@/utils/paths'
import { fieldsOf, withoutNulls } from '@/utils/record'

import { createRequestError, type ApiEnvelope } from './backend'
import { apiClient } from './client'
import { currentSession, resolveAuthToken, sessionChanged } from './session'

export interface ServerUploadOptions extends Omit<UploadOptions, 'name'> {
  /** An http address, or a path of the backend with or without "/api". */
  url: string
  name?: string
  /** Sends the bearer token, and refuses without one. */
  requireAuth?: boolean
  /** In place of the session's. */
  token?: string
  successStatusCodes?: number[]
}

/** Texts of the backend, which the app only hands on. */
export interface OssUploadCredentials {
  objectKey: string
  uploadUrl: string
  policy: string
  x_oss_signature: string
  x_oss_credential: string
  x_oss_date: string
  x_oss_signature_version: string
  x_oss_security_token?: string
  contentType?: string
}

export interface OssUploadResult {
  url: string
  fileName: string
  scene: string
}

const NO_FILE = '文件路径不能为空'
const ABSOLUTE = /^https?:\/\//i

/** Sends one file to the backend and resolves to the data of its answer. Nothing is shown: the error's message is for the caller. */
export async function uploadFileToServer<Data = unknown>(options: ServerUploadOptions): Promise<Data> {
  const { filePath, name = 'file', formData, header, requireAuth = true, onProgress, successStatusCodes = [200] } = options
  if (!filePath) throw new Error(NO_FILE)
  const url = resolveUploadUrl(options.url)
  const token = requireAuth ? options.token || (await resolveAuthToken()) : ''
  if (requireAuth && !token) throw new Error('未登录，无法上传文件')

  const session = currentSession()
  const headers = buildClientHeaders({ ...(token && { Authorization: `Bearer ${token}` }), ...header })
  const answer = await upload({ url, filePath, name, formData, header: headers, onProgress }, '上传请求失败')
  const { statusCode } = answer
  if (!successStatusCodes.includes(statusCode)) throw createRequestError(`上传失败，状态码：${statusCode}`, { statusCode })
  const { status, success, data, message } = readEnvelope(answer.data)
  if (status !== 'success' && success !== true) throw new Error(message || '上传失败')
  if (requireAuth && session !== currentSession()) throw sessionChanged()
  return data as Data
}

const upload = (options: UploadOptions, failed: string) =>
  phone.upload(options).catch((error: unknown) => {
    throw new Error(words(error) || failed)
  })

function resolveUploadUrl(address: string): string {
  const url = address.trim()
  if (!url) throw new Error('上传地址不能为空')
  if (ABSOLUTE.test(url)) return url
  const path = url.startsWith('/') ? url : `/${url}`
  return backendUrl() + (path.startsWith('/api/') ? path : `/api${path}`)
}

function readEnvelope(text: string): ApiEnvelope {
  try {
    return fieldsOf(withoutNulls(JSON.parse(text)))
  } catch {
    throw createRequestError('解析上传响应失败', { statusCode: 502 })
  }
}

const CONTENT_TYPES: Record<string, string> = { png: 'image/png', webp: 'image/webp', gif: 'image/gif' }

export const getFileNameFromPath = (path: string) => /[^/]*$/.exec(path.split('?')[0]!)![0]
const guessImageContentType = (name: string) => CONTENT_TYPES[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'image/jpeg'

export const normalizeUploadScene = (scene: string) => scene.toLowerCase() || 'avatar'

/** Permission to put this one file in the object storage. */
export function fetchOssCredentials(scene = 'avatar', filePath = ''): Promise<OssUploadCredentials> {
  const filename = getFileNameFromPath(filePath)
  const query = { scene: normalizeUploadScene(scene), filename: filename || undefined, content_type: guessImageContentType(filename) }
  const path = withQuery('/upload/oss-credentials', query)
  return apiClient.get<OssUploadCredentials>(path, {}, false, { forWrite: true }).catch(logged('获取OSS凭证失败:'))
}

const logged =
  (failed: string) =>
  (error: unknown): never => {
    log.error(failed, error)
    throw error
  }

/** Puts a picture in the object storage, straight from the phone; its address is all that the caller keeps. */
export async function uploadToOss(filePath: string, scene = 'avatar'): Promise<OssUploadResult> {
  if (!filePath) throw new Error(NO_FILE)
  const session = currentSession()
  const credentials = await fetchOssCredentials(scene, filePath)
  const fileName = credentials?.objectKey?.trim()
  if (!fileName) return logged('OSS上传过程中出错:')(new Error('OSS上传凭证缺少 objectKey'))

  const url = credentials.uploadUrl
  const form = { url, filePath, name: 'file', formData: ossForm(credentials, fileName) }
  const { statusCode, data } = await upload(form, 'OSS上传请求失败').catch(logged('OSS上传请求失败:'))
  if (statusCode !== 204) {
    log.error('OSS上传失败，状态码:', statusCode, '响应:', data)
    throw new Error(`OSS上传失败，状态码：${statusCode}`)
  }
  // Or what is saved with the picture would go into the account of whoever is signed in now.
  if (session !== currentSession()) throw sessionChanged()
  return { url: `${url}/${fileName}`, fileName, scene: normalizeUploadScene(scene) }
}

/** The storage reads the fields in this order. */
function ossForm(credentials: OssUploadCredentials, key: string): Record<string, string> {
  const { x_oss_security_token: securityToken, contentType } = credentials
  return {
    policy: credentials.policy,
    'x-oss-signature': credentials.x_oss_signature,
    'x-oss-credential': credentials.x_oss_credential,
    'x-oss-date': credentials.x_oss_date,
    'x-oss-signature-version': credentials.x_oss_signature_version,
    ...(securityToken && { 'x-oss-security-token': securityToken }),
    ...(contentType && { 'Content-Type': contentType }),
    key,
  }
}

/** Avatars and the pictures behind profiles. */
export const uploadAvatarImage = (filePath: string) => uploadToOss(filePath, 'avatar')
/** Whatever shows a pet: avatars, album photos, adoptions and follow-ups. */
export const uploadPetImage = (filePath: string) => uploadToOss(filePath, 'pet')
/** Pictures of posts and diaries. */
export const uploadCommunityImage = (filePath: string) => uploadToOss(filePath, 'community')
/** Pictures of chats. */
export const uploadImImage = (filePath: string) => uploadToOss(filePath, 'im')
