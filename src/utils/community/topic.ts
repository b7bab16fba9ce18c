/** A topic as the backend keeps it. */
export interface CommunityTopic {
  id: number
  name: string
  normalized_name?: string
  post_count?: number
  recent_post_count?: number
  last_used_at?: string | null
  sort_order?: number
}

/** A topic written in a text: a hash sign and a name. */
export interface TopicToken {
  /** Where its hash stands. */
  start: number
  end: number
  text: string
  name: string
  /** Two names with the same key are the same topic. */
  normalized_name: string
}

/** A piece of a text as it is drawn. */
export interface TopicSegment {
  text: string
  isTopic: boolean
  /** The post's own topic with this name, if it has one. */
  topic: CommunityTopic | null
  topicName?: string
  normalized_name: string
}

export const TOPIC_HIGHLIGHT_COLOR = '#3D7CFF'
export const TOPIC_STOP_CHARACTERS = new Set(`.,!?;:'()[]{}<>/\\|+=*&^%$@~"\`，。！？；：、（）【】《》“”‘’…·～`)
const LONGEST_NAME = 30

const isHash = (unit: string) => unit === '#' || unit === '＃'
const isStop = (unit: string) => TOPIC_STOP_CHARACTERS.has(unit) || /\s/.test(unit)

export function normalizeTopicName(value: unknown = ''): string {
  if (typeof value !== 'string') return ''
  return value.normalize('NFKC').replace(/^#+/, '').replace(/\s+/g, ' ').trim()
}

export const normalizeTopicKey = (value: unknown = '') =>
  [...normalizeTopicName(value).normalize('NFKC').toLowerCase()].filter(unit => !isStop(unit)).join('')

/** The key of a topic record; its own match form is read like any written name. */
const keyOf = ({ normalized_name, name }: CommunityTopic) => normalizeTopicKey(normalized_name || name)

export function parseTopicTokens(value: unknown): TopicToken[] {
  const text = String(value ?? '')
  const tokens: TopicToken[] = []
  let at = 0
  while (at < text.length) {
    const token = isHash(text[at]!) && readToken(text, at)
    if (token) tokens.push(token)
    at = token ? token.end : at + 1
  }
  return tokens
}

function readToken(text: string, start: number): TopicToken | undefined {
  let end = start + 1
  while (end < text.length && !isHash(text[end]!) && !isStop(text[end]!)) end += 1
  const name = normalizeTopicName(text.slice(start + 1, end))
  const key = normalizeTopicKey(name)
  return name && key && name.length <= LONGEST_NAME ? { start, end, text: text.slice(start, end), name, normalized_name: key } : undefined
}

/** The topic that is being typed at the end of a text. */
export function findActiveTopic(value: unknown): { start: number; end: number; keyword: string } | null {
  const text = String(value ?? '')
  for (let start = text.length - 1; start >= 0; start -= 1) {
    if (isHash(text[start]!)) {
      const keyword = normalizeTopicName(text.slice(start + 1))
      return keyword.length > LONGEST_NAME ? null : { start, end: text.length, keyword }
    }
    if (isStop(text[start]!)) return null
  }
  return null
}

export const getActiveTopicKeyword = (text: unknown) => findActiveTopic(text)?.keyword ?? null

const plain = (text: string): TopicSegment => ({ text, isTopic: false, topic: null, normalized_name: '' })

/** A text in the pieces in which it is drawn, each written topic with the post's topic of that name. */
export function buildTopicSegments(value: unknown, topics?: CommunityTopic[] | null): TopicSegment[] {
  const text = String(value ?? '')
  const known = new Map((topics ?? []).filter(topic => topic.id && topic.name).map(topic => [keyOf(topic), topic]))
  const segments: TopicSegment[] = []
  let read = 0
  for (const { start, end, text: written, name, normalized_name } of parseTopicTokens(text)) {
    if (start > read) segments.push(plain(text.slice(read, start)))
    segments.push({ text: written, isTopic: true, topic: known.get(normalized_name) ?? null, topicName: name, normalized_name })
    read = end
  }
  if (read < text.length || segments.length === 0) segments.push(plain(text.slice(read)))
  return segments
}

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '\t': '&nbsp;'.repeat(4), ' ': '&nbsp;' }
const escaped = (text: string) => text.replace(/[&<>\t ]/g, character => ESCAPES[character]!)

/** The text as markup: a paragraph for each line, topics in colour. */
export function renderTopicHtml(value: unknown): string {
  const text = String(value ?? '').replace(/\r\n?/g, '\n')
  if (!text) return ''
  const draw = (segment: TopicSegment) =>
    segment.isTopic ? `<span style="color:${TOPIC_HIGHLIGHT_COLOR};">${escaped(segment.text)}</span>` : escaped(segment.text)
  return text
    .split('\n')
    .map(line => `<p>${line ? buildTopicSegments(line).map(draw).join('') : '<br>'}</p>`)
    .join('')
}

/** The post's topics that its text doesn't name. */
export function getDetachedTopics(text: unknown, topics?: CommunityTopic[] | null): CommunityTopic[] {
  const written = new Set(parseTopicTokens(text).map(token => token.normalized_name))
  return (topics ?? []).filter(topic => keyOf(topic) && !written.has(keyOf(topic)))
}
