import { now } from '@/phone'
import type { CommunityTopic } from '@/utils/community/topic'
import { HOUR, momentOf } from '@/utils/dates'

export interface HotKeyword {
  id: number | string
  name: string
  post_count: number
  recent_post_count: number
  last_used_at: string | number | null
}

const SHOWN = 8

const fallback: [name: string, posts: number, recent: number][] = [
  ['猫咪换粮', 32, 10],
  ['驱虫推荐', 18, 9],
  ['幼犬洗澡', 26, 7],
  ['猫咪绝育', 14, 4],
  ['宠物医院', 12, 5],
  ['术后护理', 20, 6],
  ['狗粮对比', 11, 3],
  ['领养流浪猫', 9, 2],
]
/** Shown while the backend has none. */
export const FALLBACK_HOT_TOPICS: HotKeyword[] = fallback.map(([name, post_count, recent_post_count], index) => ({
  id: `fallback-${index + 1}`,
  name,
  post_count,
  recent_post_count,
  last_used_at: now(),
}))

export const collapseSearchText = (text: unknown) =>
  String(text ?? '')
    .replace(/\s+/g, ' ')
    .trim()

export function hotKeywordsOf(topics: CommunityTopic[]): HotKeyword[] {
  const keywords = topics.map(({ id, name, post_count = 0, recent_post_count = 0, last_used_at = null }) => ({
    id,
    name: collapseSearchText(name),
    post_count,
    recent_post_count,
    last_used_at,
  }))
  const named = keywords.filter(({ name }) => name).slice(0, SHOWN)
  return named.length ? named : FALLBACK_HOT_TOPICS
}

type HotBadge = '新' | '热' | '升' | ''

/** What makes a keyword stand out in its place of the list, counted from 0. */
export function resolveHotBadge({ post_count: total, recent_post_count: recent, last_used_at: last }: HotKeyword, place: number): HotBadge {
  const share = total > 0 ? recent / total : 0
  const used = momentOf(last)
  const hours = Number.isNaN(used) ? Infinity : (now() - used) / HOUR
  if (place < 3) return hours <= 72 && share >= 0.42 ? '新' : '热'
  return (recent >= 2 && share >= 0.2) || (hours <= 168 && share >= 0.28) ? '升' : ''
}

const PET_WORD_PREFIXES = ['猫咪', '狗狗', '宠物', '幼猫', '幼犬', '猫', '狗']
const CARE_KEYWORDS = ['术后护理', '心脏病', '手术', '绝育', '护理', '医院', '洗澡', '换粮', '驱虫']
const MOST_SUGGESTIONS = 4

/** Other words for a search that found nothing: its parts, and hot keywords that share something with it. */
export function buildKeywordSuggestions(searched: string, hotNames: string[]): string[] {
  const keyword = searched.replace(/\s/g, '')
  if (!keyword) return hotNames.slice(0, MOST_SUGGESTIONS)
  const related = hotNames.filter(name => [...keyword].some(letter => name.includes(letter)))
  const found = new Set([...petAndCare(keyword), ...ends(keyword), ...related, ...hotNames])
  found.delete(keyword)
  return [...found].slice(0, MOST_SUGGESTIONS)
}

function petAndCare(keyword: string): string[] {
  const pet = PET_WORD_PREFIXES.find(word => keyword.startsWith(word) && keyword.length >= word.length + 2)
  const care = CARE_KEYWORDS.find(word => keyword.includes(word))
  if (!pet || !care || keyword.length <= pet.length + care.length) return []
  const middle = keyword.slice(pet.length, keyword.indexOf(care))
  return [...(middle ? [pet + middle] : []), pet + care]
}

const HALF_EMOJI = /^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/

const ends = (keyword: string) =>
  keyword.length < 4 ? [] : [keyword.slice(0, -2), keyword.slice(0, 4), keyword.slice(-4)].filter(part => !HALF_EMOJI.test(part))
