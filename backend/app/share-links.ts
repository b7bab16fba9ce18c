import { randomBytes } from 'node:crypto'

import { findPost } from '../community/posts'
import { area, bodyOf, idOf, notFound, ok, oneOf } from '../http'

/** The pages that links may lead to. */
const PAGES = { community_post: '/pages/community/detail?id=', adoption_post: '/pages/adoption/detail?id=' } as const

/** The page that each code stands for. */
const codes = new Map<string, string>()

export const shareLinks = area()

shareLinks.post('/share-links/ensure', async call => {
  const { targetType, targetId } = await bodyOf(call)
  const type = oneOf(targetType, ['community_post', 'adoption_post'], '分享目标')
  const id = idOf(targetId)
  if (type === 'community_post' && !findPost(undefined, id)) notFound('这条分享还不能转发')

  const appPath = PAGES[type] + id
  const known = [...codes].find(([, path]) => path === appPath)?.[0]
  const code = known ?? randomBytes(6).toString('base64url')
  codes.set(code, appPath)
  return ok<{ code: string }>(call, { code })
})

shareLinks.get('/share-links/:code', call =>
  ok<{ appPath: string }>(call, { appPath: codes.get(call.req.param('code')) ?? notFound('分享链接已失效') }),
)
