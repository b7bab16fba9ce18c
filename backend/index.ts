import { Hono } from 'hono'

import { adoption } from './adoption'
import { app } from './app'
import { webSite } from './app/web-site'
import { chat } from './chat'
import { connect } from './chat/service'
import { community } from './community'
import { discover } from './discover'
import { health } from './health'
import { failed, knowCaller, type Service } from './http'
import { mall } from './mall'
import { onlyOnce } from './only-once'
import { pet } from './pet'
import { Refusal } from './refusal'
import { objectStorage, uploads } from './uploads'
import { user } from './user'

/** Health stands before the pets: of "/pets/expenses" and "/pets/:id" the first that fits answers. */
const areas = [app, uploads, user, health, pet, community, chat, discover, mall, adoption]

const api = new Hono<Service>().use(knowCaller).use(onlyOnce)
for (const area of areas) api.route('/', area)

const service = new Hono<Service>()
service.route('/api', api)
service.route('/', objectStorage)
service.notFound(call => failed(call, new Refusal(404, 'NOT_FOUND', '接口不存在')))
service.onError((error, call) => {
  if (error instanceof Refusal) return failed(call, error)
  console.error(`${call.req.method} ${call.req.path} failed`, error)
  return failed(call, new Refusal(500, 'INTERNAL_ERROR', '服务开小差了，请稍后再试'))
})

const isWebSite = (host: string) => host.endsWith('.localhost')

/** The whole service in this process: its API, its object storage, and its web site under hosts of its own. */
export const backend = {
  fetch: (request: Request): Response | Promise<Response> => (isWebSite(new URL(request.url).hostname) ? webSite : service).fetch(request),
  /** The chat, over a line that stays open. */
  connect,
  /** What the app's own address leaves to the backend. */
  answers: (host: string, path: string) => isWebSite(host.split(':')[0]!) || /^\/(api|uploads)(\/|$)/.test(path),
}
