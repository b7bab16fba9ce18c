import type { CommunityGroup } from '@/utils/community/groups'
import { fieldsOf } from '@/utils/record'

import { communityRuleTexts } from '../group-rules'

const MOST_TOPICS = 3
const MOST_RULES = 4

const DEFAULT_COMMUNITY_RULES = ['友善交流，禁止人身攻击', '不发布售卖、广告信息', '求助帖请附上宠物基本情况']

/** A community that has topics of its own shows only those, else its tags. */
export function topicChipsOf({ topics, tags, topic_names, topicNames }: CommunityGroup): string[] {
  const chosen: unknown[] = topics ?? (tags.length ? tags : (topic_names ?? topicNames ?? []))
  return (Array.isArray(chosen) ? chosen : [])
    .map(topic => {
      const { name, label } = fieldsOf(topic)
      return String(name || label || (typeof topic === 'string' ? topic : '')).trim()
    })
    .filter(Boolean)
    .slice(0, MOST_TOPICS)
}

export function ruleItemsOf(community: CommunityGroup): string[] {
  const rules = communityRuleTexts(community).slice(0, MOST_RULES)
  return rules.length ? rules : DEFAULT_COMMUNITY_RULES
}
