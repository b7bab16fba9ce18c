/** Somebody who can be named in a comment. */
export interface MentionUser {
  id: number
  nickname?: string
  avatar?: string
  is_followed?: boolean
}

/** A piece of a comment's text as it is drawn; `user` is there where it names somebody. */
export interface MentionSegment {
  text: string
  isMention: boolean
  user?: MentionUser
}

const MOST_CANDIDATES = 20

const escaped = (text: string) => text.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&')

/** Only users whom the comment names officially are drawn as such. */
export function buildMentionSegments(content: string, users: MentionUser[] = []): MentionSegment[] {
  const byName = new Map(users.filter(({ nickname }) => nickname).map(user => [String(user.nickname), user]))
  if (!byName.size) return [{ text: content, isMention: false }]
  const names = [...byName.keys()].sort((one, other) => other.length - one.length)
  // Split by one group, every second part is a nickname.
  const parts = content.split(new RegExp(`@(${names.map(escaped).join('|')})`))
  return parts
    .map((text, index) => (index % 2 ? { text: `@${text}`, isMention: true, user: byName.get(text) } : { text, isMention: false }))
    .filter(({ text }) => text)
}

/** The name that is being typed before the caret; none in an address like "me@home". */
export function findActiveMention(text: string, caret: number): { at: number; keyword: string } | undefined {
  const before = text.slice(0, caret)
  const at = before.lastIndexOf('@')
  const keyword = before.slice(at + 1)
  return at < 0 || /\w/.test(before[at - 1] ?? '') || /\s/.test(keyword) ? undefined : { at, keyword }
}

export function filterMentionCandidates(users: MentionUser[], keyword: string): MentionUser[] {
  const wanted = keyword.trim().toLowerCase()
  return users.filter(({ nickname = '' }) => String(nickname).toLowerCase().includes(wanted)).slice(0, MOST_CANDIDATES)
}

/** The users whose name still stands in the text. */
export const stillMentioned = (users: MentionUser[], text: string) => users.filter(({ nickname }) => text.includes(`@${nickname}`))
