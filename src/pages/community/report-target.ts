import { apiPath, queryId, safeDecode } from '@/utils/paths'

interface Reason {
  value: string
  label: string
}

interface Kind {
  title: string
  /** Said when the address names nothing that can be reported. */
  missing: string
  /** The first of these in the address that isn't empty. */
  ids: string[]
  reasons: Reason[]
  path(id: number): string
  /** The report says where it comes from. */
  withSource?: boolean
}

const reason = (value: string, label: string): Reason => ({ value, label })
const common = [reason('abuse', '辱骂骚扰'), reason('porn', '色情低俗'), reason('illegal', '违法违规'), reason('spam', '垃圾广告')]
const written = [...common, reason('infringement', '侵权')]

const kinds = {
  post: {
    title: '举报分享',
    missing: '分享不存在',
    ids: ['id', 'postId', 'targetId'],
    reasons: written,
    path: id => apiPath`/community/posts/${id}/report`,
  },
  comment: {
    title: '举报评论',
    missing: '评论不存在',
    ids: ['commentId', 'id', 'targetId'],
    reasons: written,
    path: id => apiPath`/community/comments/${id}/report`,
  },
  user: {
    title: '举报用户',
    missing: '用户不存在',
    ids: ['userId', 'id', 'targetId'],
    reasons: [...common, reason('fraud', '诈骗欺诈'), reason('impersonation', '冒充他人')],
    path: id => apiPath`/community/users/${id}/report`,
    withSource: true,
  },
  adoption_post: {
    title: '举报领养信息',
    missing: '分享不存在',
    ids: ['postId', 'id', 'targetId'],
    reasons: [
      reason('fake_info', '虚假信息'),
      reason('scam', '交易诈骗'),
      reason('animal_abuse', '虐待动物'),
      reason('illegal_trade', '非法交易'),
      reason('abuse', '辱骂骚扰'),
      reason('spam', '垃圾广告'),
    ],
    path: id => apiPath`/adoption/posts/${id}/report`,
    withSource: true,
  },
} satisfies Record<string, Kind>

/** What the address of the report page says is reported; `id` is 0 where it names nothing. */
export function readReportTarget(query: Record<string, string>): Kind & { id: number; source: string } {
  const type = safeDecode(query.targetType || query.type).toLowerCase()
  const kind: Kind = Object.hasOwn(kinds, type) ? kinds[type as keyof typeof kinds] : kinds.post
  const id = queryId(kind.ids.map(name => query[name]).find(Boolean))
  return { ...kind, id, source: safeDecode(query.source).trim() }
}
