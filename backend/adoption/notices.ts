import { tell } from '../chat/notices'
import { findUser } from '../user/users'
import { notifyBy } from './store'

const letterPage = (id: number) => `/pages/agreement/detail?id=${id}`

notifyBy({
  /** Whoever has adopted an animal is told what to do first. */
  adopted: ({ id, name }, adopterId) =>
    tell(adopterId, `恭喜，${name}是你的家人啦`, '为TA建立档案、安排首针疫苗，再晒晒你的新成员。', {
      url: `/pages/adoption/welcome?postId=${id}`,
      text: '迎接新成员',
    }),
  toSign: ({ name, giverId }, { id }, { userId }) =>
    tell(userId, `${name}的领养承诺书等你签署`, `${findUser(giverId)?.nickname}已经签好，现在轮到你了。`, {
      url: letterPage(id),
      text: '去签署',
    }),
  /** The adopter, who signs last, knows it. */
  signed: ({ name, giverId }, { id }) =>
    tell(giverId, `${name}的领养承诺书已签好`, '双方都签署了，承诺书可以随时回看。', { url: letterPage(id), text: '查看承诺书' }),
})
