import type { CommunityTopic, TopicToken } from '../../src/utils/community/topic'

export type Topic = Pick<CommunityTopic, 'id' | 'name'> & Pick<TopicToken, 'normalized_name'>

export const topics: Topic[] = []

/** Two ways of writing a name are one topic. */
const keyOf = (name: string) => name.normalize('NFKC').toLowerCase().replace(/\s+/g, '')

/** The topic of this name; a new name makes a new topic. */
function topicNamed(name: string): Topic {
  const known = topics.find(topic => topic.normalized_name === keyOf(name))
  if (known) return known
  const topic = { id: topics.length + 1, name, normalized_name: keyOf(name) }
  topics.push(topic)
  return topic
}

/** The topics that a text names, then those that were added to it. */
export function topicsOf(text: string, added: string[] = []): Topic[] {
  const written = [...text.matchAll(/[#＃]([\p{L}\p{N}_-]{1,30})/gu)].map(([, name = '']) => name)
  return [...new Set([...written, ...added].map(topicNamed))]
}
