import type { CommunityTopic, TopicToken } from '../../src/utils/community/topic'
import { pictures } from '../pictures'

export type Topic = Pick<CommunityTopic, 'id' | 'name'> & Pick<TopicToken, 'normalized_name'>

export interface Community {
  id: number
  name: string
  normalized_name: string
  intro: string
  avatar_url: string
  cover_url: string
  tags: string[]
  type: 'public' | 'private'
  member_count: number
}

const community = (
  id: number,
  name: string,
  normalized_name: string,
  intro: string,
  avatar_url: string,
  tags: string[],
  member_count: number,
  type: Community['type'] = 'public',
): Community => ({ id, name, normalized_name, intro, avatar_url, cover_url: pictures.place(id), tags, type, member_count })

export const communities: Community[] = [
  community(1, '萌宠广场', 'official-general', '什么毛孩子都欢迎，什么日常都能聊。', pictures.pet('dog', 1), ['日常'], 18230),
  community(2, '柯基短腿俱乐部', 'corgi-club', '腿短，路长，一起慢慢走。', pictures.pet('corgi', 2), ['柯基', '遛狗'], 2316),
  community(3, '橘猫联盟', 'orange-cats', '十只橘猫九只胖，还有一只压塌炕。', pictures.pet('cat', 3), ['橘猫', '减肥'], 4102),
  community(4, '新手铲屎官', 'beginners', '第一次养，不懂就问，没有笨问题。', pictures.pet('white-cat', 4), ['新手', '提问'], 9675),
  community(5, '兔兔花园', 'bunnies', '草要吃好，觉要睡好。', pictures.pet('rabbit', 5), ['兔子'], 1187),
  community(6, '异宠小屋', 'exotics', '龟、刺猬、龙猫、鹦鹉，都算家人。', pictures.pet('turtle', 6), ['异宠'], 864),
  community(7, '领养互助', 'adoption', '找家的，给家的，在这里碰头。', pictures.pet('grey-dog', 7), ['领养', '救助'], 5240),
  community(8, '滨江遛狗老邻居', 'riverside-neighbours', '每晚八点，三号码头见。', pictures.pet('white-dog', 8), ['同城'], 46, 'private'),
]

export const topics: Topic[] = []

/** Two ways of writing a name are one topic. */
const keyOf = (name: string) => name.normalize('NFKC').toLowerCase().replace(/\s+/g, '')

/** The topic of this name; a new name makes a new topic. */
export function topicNamed(name: string): Topic {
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
