import { later } from '../later'
import { hasBlocked } from '../user/circles'
import { findUser } from '../user/users'
import { AGENT } from './accounts'
import { conversationOf, type Stored } from './conversations'

const LINES: Record<string, string[]> = {
  2: ['收到，我先把面包牵出来。', '哈哈，面包听到“公园”两个字就站到门口了。', '行，周六老时间见。'],
  7: ['先别急，精神和胃口怎么样？', '可以先观察一天，有变化就去附近的医院看看。', '不客气，把体重记下来，下次一起看。'],
  10: ['太好了！我家已经封好窗了。', '我周末都有空，可以先去看看它吗？', '好的，我把猫砂盆的照片也发你。'],
  123: ['好的，协议里有不清楚的地方随时问我。', '老白今天吃了两碗饭，精神很好。'],
}
const ANYBODY = ['在的，刚遛完回来。', '哈哈，我家那只也一样。', '好呀，晚点给你发照片。', '谢谢你惦记着！']
const SERVICE = ['收到，我来看一下，请稍等。', '已经帮你记下了，处理好会在这里告诉你。', '还有别的可以帮你的吗？']

const THINKING = 1600

/** People of the sample data answer when nobody is signed in as them. */
export function answerLater({ to_uid: to, from_uid: from }: Stored, say: (uid: string, to: string, text: string) => void) {
  const lines = to === String(AGENT.id) ? SERVICE : findUser(to) && (LINES[to] ?? ANYBODY)
  if (!lines || to === from) return
  const conversation = conversationOf(from, to)
  const heard = conversation.messages.length
  later(() => {
    // Who writes three messages in a row gets one answer, to the last.
    if (conversation.messages.length > heard || hasBlocked(findUser(from), findUser(to))) return
    const said = conversation.messages.filter(({ from_uid: speaker }) => speaker === to).length
    say(to, from, lines[said % lines.length]!)
  }, THINKING)
}
