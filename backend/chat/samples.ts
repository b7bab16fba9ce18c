import '../adoption/samples'

import { posts as adoptionPosts } from '../adoption/store'
import { isPublic, newestFirst, posts } from '../community/posts'
import { pictures } from '../pictures'
import { DAY, HOUR, MINUTE } from '../times'
import { findUser } from '../user/users'
import { AGENT, COMMUNITY, HELPER, WELCOME } from './accounts'
import { append, conversationOf } from './conversations'
import { interactionCard, type Interaction } from './interaction-card'

const [AMY, CHEN, KIKI, AZE, DOUDOU, NING, MAY] = [1, 2, 5, 7, 8, 10, 123]

interface Line {
  from: number
  to: number
  ago: number
  type: string
  body: unknown
  adoptionPost?: number
}
const lines: Line[] = []

/** A talk as it went; each line begins with who speaks, and one that names a picture shows it. */
function talk(people: Record<string, number>, ago: number, text: string) {
  const spoken = text.trim().split('\n')
  const everybody = Object.values(people)
  for (const [index, line] of spoken.entries()) {
    const [, who = '', words = ''] = /^\s*(\S+?)：(.*)$/.exec(line) ?? []
    const from = people[who]!
    const picture = words.startsWith('/uploads/')
    lines.push({
      from,
      to: everybody.find(id => id !== from)!,
      ago: ago - index * 70_000,
      type: picture ? 'image' : 'text',
      body: picture ? { url: words } : words,
    })
  }
}

const card = (to: number, ago: number, body: object) => lines.push({ from: HELPER.id, to, ago, type: 'action-card', body })

// 老陈 feeds the cats while 艾米 travels, and reports what 奶茶 stole.
const friends = { 艾米: AMY, 老陈: CHEN }
talk(
  friends,
  41 * DAY,
  `
  艾米：老陈，这周末我要去趟杭州，能帮我喂一下猫吗？
  老陈：行啊，钥匙还在老地方？
  艾米：在鞋柜上面的饼干盒里。奶茶一顿只能吃 35 克，真的只能 35 克！
  老陈：35 克，记住了。小灰呢？
  艾米：小灰随意，它自己有数。
  老陈：豆包我直接牵回家，跟面包睡。
  艾米：你是我的恩人。
  老陈：带点藕粉回来就行。`,
)
talk(
  friends,
  39 * DAY,
  `
  老陈：报告：奶茶今天偷了半条鸡胸肉。
  艾米：从哪儿偷的？！
  老陈：从我手里。
  艾米：……
  老陈：它先蹭了我一下，我一低头，肉没了。
  老陈：${pictures.scene('cat', 5)}
  艾米：这个表情，完全没有在反省。
  老陈：没有。它还看着另外半条。
  艾米：晚饭减 10 克。
  老陈：我说不出口，你回来自己跟它讲。`,
)
talk(
  friends,
  12 * DAY,
  `
  艾米：奶茶今天称了 5.85！
  老陈：半年瘦了一斤多，比我强。
  艾米：离 5.4 还有一点点。
  老陈：那鸡胸肉的事就不提了。
  艾米：什么鸡胸肉？
  老陈：没什么。`,
)
talk(
  friends,
  95 * MINUTE,
  `
  老陈：周六老时间，公园南门？
  艾米：好，豆包从周四就开始等了。
  老陈：面包也是，牵引绳都自己叼过来了。
  老陈：对了，记得给豆包带水，上次喝的都是我们的。`,
)

talk(
  { 艾米: AMY, 阿泽医生: AZE },
  6 * DAY,
  `
  艾米：阿泽医生你好，豆包的驱虫晚了三天，要紧吗？
  阿泽医生：不要紧，今天补上就好，下次从今天重新算。
  艾米：谢谢！马上去买药。
  阿泽医生：按体重选，别买大一号的。`,
)
talk(
  { 艾米: AMY, 阿May: MAY },
  3 * HOUR,
  `
  阿May：老白的领养协议准备好了，有空的时候看一下，签完我们约接它的时间。`,
)
talk(
  { 艾米: AMY, 豆豆妈: DOUDOU },
  2 * DAY,
  `
  豆豆妈：姐妹，桂花有人定了吗？
  豆豆妈：我家豆豆最近特别想要个妹妹。
  豆豆妈：我再问问我老公！`,
)
talk(
  { 艾米: AMY, Kiki: KIKI },
  20 * DAY,
  `
  Kiki：你好，请问二手猫爬架还在吗？
  艾米：已经送人啦。`,
)
talk(
  { 艾米: AMY, 客服小爪: AGENT.id },
  33 * DAY,
  `
  客服小爪：${WELCOME}
  艾米：猫粮的包装压坏了一个角，里面没漏。
  客服小爪：抱歉让你遇到这样的情况，已经为你申请了 5 元补偿券。
  艾米：这么快，谢谢！`,
)

const guihua = adoptionPosts.find(({ giverId, name }) => giverId === AMY && name === '桂花')
lines.push({
  from: NING,
  to: AMY,
  ago: 26 * MINUTE,
  type: 'text',
  body: '你好，我想问问桂花。我家封了窗，第一次养猫，但是功课做了三个月。可以先去看看它吗？',
  adoptionPost: guihua?.id,
})

card(AMY, 30 * DAY, {
  title: '实名认证已通过',
  content: '现在可以发布送养信息，也可以申请领养。',
  category: 'audit',
  status: 'done',
})
card(AMY, 9 * DAY, {
  title: '老陈接受了协作邀请',
  content: '你们现在可以一起照顾豆包。',
  payload: { scene: 'pet-collab-invite' },
  action: { type: 'navigateto', url: '/pages/pet/index', text: '看看豆包' },
})
card(AMY, 5 * HOUR, {
  title: '减重猫粮已发货',
  content: '奶茶的口粮正在路上，预计明天送到。',
  category: 'order',
  action: { type: 'navigateto', url: '/pages/mall/order-list', text: '查看物流' },
})
card(CHEN, 9 * DAY, {
  title: '艾米邀请你一起照顾豆包',
  content: '接受后，你可以看到豆包的记录，也可以一起记录。',
  payload: { scene: 'pet-collab-invite', status: 'accepted' },
})

interface Notice {
  event: Interaction['event']
  actor: number
  ago: number
  words?: string
}

function notices(to: number, list: Notice[]) {
  const own = newestFirst(posts.filter(post => post.author.id === to && isPublic(post)))
  for (const [index, { event, actor, ago, words }] of list.entries()) {
    const post = own[index % own.length]
    const person = findUser(actor)
    if (!post || !person) continue
    const body = interactionCard({ event, actor: person, post: event === 'follow' ? undefined : post, words })
    lines.push({ from: COMMUNITY.id, to, ago, type: 'action-card', body })
  }
}

notices(AMY, [
  { event: 'like', actor: MAY, ago: 50 * MINUTE },
  { event: 'comment', actor: CHEN, ago: 2 * HOUR, words: '奶茶这个眼神，我认得。' },
  { event: 'like', actor: 122, ago: 7 * HOUR },
  { event: 'mention', actor: 108, ago: DAY, words: '@艾米 你家也是这样吗？' },
  { event: 'follow', actor: 121, ago: 3 * DAY },
  { event: 'comment', actor: AZE, ago: 5 * DAY, words: '体重下降得很稳，继续保持。' },
  { event: 'like', actor: 105, ago: 40 * DAY },
])
notices(CHEN, [
  { event: 'like', actor: AMY, ago: 4 * HOUR },
  { event: 'comment', actor: 113, ago: 2 * DAY, words: '柯基都一样，腿短戏多。' },
])

// Two who have told each other everything for years.
const EVERY_DAY = [
  '早！猫醒了吗？',
  '醒了，在等罐头。',
  '今天称了，又轻了一点点。',
  '厉害，晚上给它加两口。',
  '它听见“加”字已经跑过来了。',
  '哈哈哈哈',
]
for (let index = 0; index < 5000; index += 1) {
  const [from, to] = index % 2 ? [101, 4] : [4, 101]
  lines.push({ from: from!, to: to!, ago: (5000 - index) * 3 * HOUR, type: 'text', body: EVERY_DAY[index % EVERY_DAY.length] })
}

for (const { from, to, ago, type, body, adoptionPost } of lines.toSorted((one, other) => other.ago - one.ago)) {
  const conversation = conversationOf(String(from), String(to))
  const time = Date.now() - ago
  append(conversation, String(from), { type, body, client_create_time: time, create_time: time })
  // What is older than a few hours has been read.
  if (ago > 4 * HOUR) conversation.read.set(String(to), conversation.order)
  if (adoptionPost) {
    conversation.source = { scene: 'adoption', post_id: adoptionPost }
    conversation.gate = { owner: String(from), source: conversation.source, setAt: time }
  }
}

conversationOf(String(AMY), String(KIKI)).hidden.add(String(AMY))
const muted = conversationOf(String(AMY), String(DOUDOU))
muted.muted.add(String(AMY))
muted.read.delete(String(AMY))
