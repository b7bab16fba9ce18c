import type { CommunityGroup } from '@/utils/community/groups'
import { beginOf } from '@/utils/text'

import { communityRuleTexts } from '../group-rules'

/** The private diary, shown as if it were a community. */
export const DIARY_DESTINATION = Object.freeze({
  id: 'diary' as const,
  name: '我的养宠日记',
  icon: '/static/icons/community-publish/diary-destination.svg',
  members: '仅自己可见',
  intro: '专属于你的私密空间，记录爱宠的点滴日常。这里发布的内容只有你自己能看到。',
  rules: ['内容仅自己可见，不会出现在任何社区', '可随时编辑或删除', '适合做成长档案或随手记录'],
  isDiaryDestination: true as const,
})

export type Destination = CommunityGroup | typeof DIARY_DESTINATION

export const isDiary = (destination?: Destination | null): destination is typeof DIARY_DESTINATION => destination?.id === 'diary'

const USUAL_RULES = ['发布与本社区主题相关的内容', '友善交流，尊重其他宠友', '禁止广告、引流或违规内容']

export function normalizeCommunityRuleItems(destination: Destination): string[] {
  if (isDiary(destination)) return [...destination.rules]
  const texts = communityRuleTexts(destination)
  return texts.length ? texts : USUAL_RULES
}

export const communityImageUrl = (destination: Destination | null) =>
  destination && !isDiary(destination) ? destination.avatar_url || destination.cover_url : ''

/** For what has no picture of its own. */
export const drawnPicture = (destination: Destination | null) =>
  isDiary(destination) ? destination.icon : '/static/icons/community-publish/community-destination.svg'

/** "1.2万". */
export function formatCount(count: unknown): string {
  const number = Number(count) || 0
  if (number < 10_000) return String(number)
  return `${(number / 10_000).toFixed(number < 100_000 ? 1 : 0).replace(/\.0$/, '')}万`
}

export const formatCommunityActivity = ({ post_count }: Pick<CommunityGroup, 'post_count'>) =>
  post_count > 0 ? `${formatCount(post_count)} 条分享` : '公开社区'

const SHORT_INTRO = 18
export const formatCommunityMeta = (community: CommunityGroup) =>
  [beginOf(community.intro, SHORT_INTRO), formatCommunityActivity(community)].filter(Boolean).join(' · ')

const DIARY_WORDS = '我的养宠日记 养宠日记 日记 私密 riji diary'

/** What the picker lists for a keyword: the diary, and communities by name, intro and short name. */
export function searchDestinations(communities: CommunityGroup[], keyword: string) {
  const wanted = keyword.trim().toLowerCase()
  return {
    showDiary: DIARY_WORDS.includes(wanted),
    communities: communities.filter(({ name, intro, normalized_name = '' }) =>
      `${name} ${intro} ${normalized_name}`.toLowerCase().includes(wanted),
    ),
  }
}
