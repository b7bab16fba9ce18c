import type { CommunityGroup } from '@/utils/community/groups'

/** The rules of a community that hold, as texts. */
export const communityRuleTexts = ({ rules }: Pick<CommunityGroup, 'rules'>): string[] =>
  (Array.isArray(rules) ? rules : [])
    .filter(rule => rule?.enabled !== false && rule?.enabled !== 0)
    .map(rule => String(rule?.description || rule?.label || rule?.name || rule?.rule_key || '').trim())
    .filter(Boolean)
