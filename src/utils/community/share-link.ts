import { WEB_BASE_URL } from '@/config/settings'
import { phone, type HttpMethod, type LaunchOptions } from '@/phone'
import { sendToBackend, type BackendAnswer } from '@/utils/api/backend'

import { toPositiveId } from '../ids'
import { fieldsOf } from '../record'
import { beginOf } from '../text'
import { pickShareImage, type CommunityPost } from './post'

export const SHARE_TARGET_TYPE = { COMMUNITY_POST: 'community_post', ADOPTION_POST: 'adoption_post' } as const
type ShareTargetType = (typeof SHARE_TARGET_TYPE)[keyof typeof SHARE_TARGET_TYPE]

export const SHARE_DEFAULT_TITLE = 'Pawlyra·养宠分享'
export const SHARE_FALLBACK_TITLE = '养宠分享，帮到更多宠友'
export const SHARE_TAIL_TEXT = '打开Pawlyra查看更多养宠分享'
const TITLE_LIMIT = 32
const SHORTEST_BARE_CODE = 4

interface ShareLinkError extends Error {
  code: string
  statusCode: number
  data?: unknown
}

export function createShareLinkError(
  message?: string,
  { statusCode = 500, code = '', data }: { statusCode?: number; code?: string; data?: unknown } = {},
): ShareLinkError {
  return Object.assign(new Error(message || '分享链接请求失败'), { statusCode, code: code || 'SHARE_LINK_REQUEST_FAILED', data })
}

/** A plain request without a token: a link opens before anybody is signed in. Tells the user nothing itself. */
export async function shareLinkRequest<Data = unknown>({
  url,
  method = 'GET',
  data = {},
}: {
  url: string
  method?: HttpMethod
  data?: object
}): Promise<Data> {
  const { statusCode, body, succeeded } = await sendToBackend(method, url, data, {}, phone.request).catch(
    (error: unknown): BackendAnswer => {
      throw createShareLinkError('网络错误，请稍后再试', { statusCode: 0, code: 'NETWORK_ERROR', data: error })
    },
  )
  if (succeeded && body.status === 'success') return body.data as Data
  throw createShareLinkError(body.message, { statusCode, code: body.code, data: body.data })
}

export const sanitizeShareCode = (value: unknown) => String(value ?? '').replace(/[^\w-]/g, '')

export function buildShareUrl(code: unknown): string {
  const clean = sanitizeShareCode(code)
  return clean && WEB_BASE_URL ? `${WEB_BASE_URL}/u/${clean}` : ''
}

/** The share code in whatever a link, a scheme or a launch brought; empty where there is none. */
export function extractShareCode(value: unknown): string {
  const text = String(value ?? '').trim()
  if (text.length >= SHORTEST_BARE_CODE && sanitizeShareCode(text) === text) return text
  const named = decoded(/(?:^|[?&#])(?:share_code|code)=([^&#]*)/i.exec(text)?.[1])
  return sanitizeShareCode(named ?? /\/u\/([\w-]+)/i.exec(text)?.[1])
}

function decoded(text: string | undefined): string | undefined {
  try {
    return text === undefined ? undefined : decodeURIComponent(text)
  } catch {
    return undefined
  }
}

export interface ShareLaunchPayload {
  code: string
  /** The value that held it. */
  raw: string
}

export function readShareCodeFromOptions(options?: LaunchOptions | null): ShareLaunchPayload {
  const own = fieldsOf(options)
  const query = fieldsOf(own.query)
  const places = [
    ...['share_code', 'url', 'link', 'appLink', 'appScheme'].map(name => query[name]),
    ...['url', 'href', 'appLink', 'appScheme', 'path'].map(name => own[name]),
  ]
  for (const place of places) {
    const code = extractShareCode(place)
    if (code) return { code, raw: String(place) }
  }
  return { code: '', raw: '' }
}

/** What the share sheet shares; the link is there once it was prepared. */
export interface ShareOptions {
  postId: number | string
  shareTitle: string
  shareImage: string
  shareText: string
  shareLink?: string
}

interface PostShareOptions {
  postId?: number | string
  fallbackTitle?: string
  fallbackImage?: string
  /** Of the title. */
  limit?: number
  tailText?: string
  authorName?: string
  includePostId?: boolean
}

type SharedPost = Partial<Pick<CommunityPost, 'id' | 'title' | 'content' | 'images'>>

export const collapseShareText = (text: unknown) =>
  String(text ?? '')
    .replace(/\s+/g, ' ')
    .trim()

export const cutShareTitle = (title: string, limit = TITLE_LIMIT) => (title.length > limit ? `${beginOf(title, limit)}...` : title)

export const buildShareTitle = (
  post: SharedPost,
  { fallbackTitle = SHARE_FALLBACK_TITLE, limit }: Pick<PostShareOptions, 'fallbackTitle' | 'limit'> = {},
) =>
  cutShareTitle(
    collapseShareText(post.content) || collapseShareText(post.title) || collapseShareText(fallbackTitle) || SHARE_DEFAULT_TITLE,
    limit,
  )

export function buildPostShareOptions(post: SharedPost, options: PostShareOptions = {}): ShareOptions {
  const { fallbackImage, tailText = SHARE_TAIL_TEXT, authorName, includePostId } = options
  const postId = options.postId || post.id || ''
  const shareTitle = buildShareTitle(post, options)
  const lines = [shareTitle, authorName && `${authorName} 的养宠分享`, includePostId && postId && `在Pawlyra查看分享 ${postId}`, tailText]
  return { postId, shareTitle, shareImage: pickShareImage(post, fallbackImage), shareText: lines.filter(Boolean).join('\n') }
}

export async function prepareCommunityPostShare(post: SharedPost, options: PostShareOptions = {}): Promise<ShareOptions> {
  const base = buildPostShareOptions(post, { ...options, tailText: '' })
  return { ...base, shareText: base.shareTitle, shareLink: await makeShareLink(SHARE_TARGET_TYPE.COMMUNITY_POST, base.postId) }
}

/** The link to one post; the backend makes its code. */
export async function makeShareLink(targetType: ShareTargetType, postId: number | string): Promise<string> {
  if (!postId) throw new Error('TARGET_ID_INVALID')
  const targetId = toPositiveId(postId)
  if (!targetId) throw createShareLinkError('分享目标无效', { statusCode: 400, code: 'TARGET_ID_INVALID' })
  const answer = await shareLinkRequest<{ code?: string }>({ url: '/share-links/ensure', method: 'POST', data: { targetType, targetId } })
  const link = buildShareUrl(answer?.code)
  if (!link) throw new Error('SHARE_LINK_BUILD_FAILED')
  return link
}
