export type ListType = 'followers' | 'following'

/** How the list speaks to its owner, and to others. */
export const TEXTS: Record<ListType, { title: string; count: string; empty: { own: string; others: string } }> = {
  followers: {
    title: '粉丝列表',
    count: '关注我的用户',
    empty: { own: '还没有粉丝，分享更多宠物故事吧', others: 'TA暂时还没有粉丝' },
  },
  following: {
    title: '关注列表',
    count: '正在关注',
    empty: { own: '还没有关注任何用户', others: 'TA暂时还没有关注的用户' },
  },
}

export function buildMeta(type: ListType, mutual: boolean, own: boolean): string {
  if (mutual && !own) return '与TA互相关注'
  if (type === 'followers') return mutual ? '彼此关注，共享养宠日常' : own ? '他关注了我' : '他关注了TA'
  return mutual ? '互相关注的伙伴' : own ? '我关注了他/她' : 'TA关注的用户'
}
