import { HELPER } from '../chat/accounts'
import { say } from '../chat/service'
import { onAdopted } from './store'

/** Whoever has adopted an animal is told what to do first. */
onAdopted(({ id, name }, adopterId) =>
  say(String(HELPER.id), String(adopterId), {
    type: 'action-card',
    body: {
      title: `恭喜，${name}是你的家人啦`,
      content: '为TA建立档案、安排首针疫苗，再晒晒你的新成员。',
      category: 'notice',
      action: { type: 'navigateto', url: `/pages/adoption/welcome?postId=${id}`, text: '迎接新成员' },
    },
  }),
)
