import { area, bodyOf, idOf, notFound, ok, signedIn, textOf, type Call } from '../http'
import { findUser } from '../user/users'
import { commentOf } from './comment-calls'
import { postOf } from './post-calls'

/** A person reads them; the app only hears that they have arrived. */
export async function takeReport(call: Call) {
  const { reason, description } = await bodyOf(call)
  textOf(reason, { name: '举报原因', min: 1, max: 20 })
  textOf(description, { name: '补充说明', max: 200 })
  return ok(call)
}

export const reports = area()

reports.post('/community/posts/:id/report', signedIn, call => {
  postOf(call)
  return takeReport(call)
})

reports.post('/community/comments/:id/report', signedIn, call => {
  commentOf(call)
  return takeReport(call)
})

reports.post('/community/users/:id/report', signedIn, call => {
  if (!findUser(idOf(call.req.param('id')))) notFound('用户不存在')
  return takeReport(call)
})
