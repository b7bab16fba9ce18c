import type { CommunityGroup } from '../../src/utils/community/groups'
import { pictures } from '../pictures'
import type { User } from '../user/users'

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
  rules: string[]
  /** All kinds of posts where it names none. */
  takes?: ('text' | 'image' | 'poll')[]
}

const community = (
  id: number,
  name: string,
  normalized_name: string,
  intro: string,
  avatar_url: string,
  tags: string[],
  member_count: number,
  rules: string[],
  more: Pick<Partial<Community>, 'type' | 'takes'> = {},
): Community => ({
  id,
  name,
  normalized_name,
  intro,
  avatar_url,
  cover_url: pictures.place(id),
  tags,
  type: 'public',
  member_count,
  rules,
  ...more,
})

export const communities: Community[] = [
  community(1, '萌宠广场', 'official-general', '什么毛孩子都欢迎，什么日常都能聊。', pictures.pet('dog', 1), ['日常'], 18230, []),
  community(2, '柯基短腿俱乐部', 'corgi-club', '腿短，路长，一起慢慢走。', pictures.pet('corgi', 2), ['柯基', '遛狗'], 2316, [
    '夸腿短可以，催减肥请先报自己的体重',
    '遛弯约在公共场合，牵好绳',
    '不卖狗，不配种',
  ]),
  community(3, '橘猫联盟', 'orange-cats', '十只橘猫九只胖，还有一只压塌炕。', pictures.pet('cat', 3), ['橘猫', '减肥'], 4102, [
    '晒体重请连体型一起晒',
    '减肥方法先问过医生再推荐',
    '不嘲笑任何一只胖猫',
  ]),
  community(4, '新手铲屎官', 'beginners', '第一次养，不懂就问，没有笨问题。', pictures.pet('white-cat', 4), ['新手', '提问'], 9675, [
    '求助请写清品种、年龄、症状和多久了',
    '急症先去医院，再来发帖',
    '回答的人都当过新手，好好说话',
    '不推销药品和粮',
    '解决了请回来说一声',
  ]),
  community(5, '兔兔花园', 'bunnies', '草要吃好，觉要睡好。', pictures.pet('rabbit', 5), ['兔子'], 1187, [
    '不给兔子洗澡，也不劝别人洗',
    '晒草之前先拍兔子',
  ]),
  community(6, '异宠小屋', 'exotics', '龟、刺猬、龙猫、鹦鹉，都算家人。', pictures.pet('turtle', 6), ['异宠'], 864, [
    '只聊合法饲养的动物',
    '怕虫的朋友多，活饵请打码',
  ]),
  community(
    7,
    '领养互助',
    'adoption',
    '找家的，给家的，在这里碰头。',
    pictures.pet('grey-dog', 7),
    ['领养', '救助'],
    5240,
    ['领养不收费，遇到收费请举报', '写清城市、绝育和免疫情况', '找到家以后请更新'],
    { takes: ['text', 'image'] },
  ),
  community(
    8,
    '滨江遛狗老邻居',
    'riverside-neighbours',
    '每晚八点，三号码头见。',
    pictures.pet('white-dog', 8),
    ['同城'],
    46,
    ['只聊滨江，只聊狗'],
    { type: 'private' },
  ),
]

/** For each user the communities that they have joined. */
const memberships = new Map([
  [1, new Set([2, 4])],
  [2, new Set([2, 8])],
  [3, new Set([5])],
])

export const isMember = (user: User | undefined, { id }: Community) => user !== undefined && Boolean(memberships.get(user.id)?.has(id))

export function join(user: User, { id }: Community) {
  memberships.set(user.id, new Set([...(memberships.get(user.id) ?? []), id]))
}

export const leave = (user: User, { id }: Community) => void memberships.get(user.id)?.delete(id)

export const membershipOf = (user: User | undefined, community: Community) =>
  isMember(user, community) ? { community_id: community.id, status: 'active', role: 'member' } : null

/** A community as this viewer gets it. */
export const communityFor = (viewer: User | undefined, community: Community, post_count: number): CommunityGroup => {
  const { rules, takes = ['text', 'image', 'poll'], ...record } = community
  const is_default = record.normalized_name === 'official-general'
  return {
    ...record,
    post_count,
    is_default,
    member_count: record.member_count + Number(isMember(viewer, community)),
    allowed_post_types: takes,
    rules: rules.map((description, index) => ({ enabled: true, rule_key: `rule-${index + 1}`, description })),
    viewer_membership: membershipOf(viewer, community),
  }
}
