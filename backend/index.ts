import { Hono } from 'hono'

import { analytics } from './analytics'
import { announcements } from './announcements'
import { app } from './app'
import { appUpdate } from './app-update'
import { community } from './community'
import { failed, knowCaller, type Service } from './http'
import { petAlbum } from './pet-album'
import { petArea } from './pets'
import { quickActions } from './quick-actions'
import { Refusal } from './refusal'
import { relations } from './relations'
import { shareLinks } from './share-links'
import { signIn } from './sign-in'
import { objectStorage, uploads } from './uploads'
import { vip } from './vip'
import { virtualPetArea } from './virtual-pets'
import { webSite } from './web-site'

const areas = [
  analytics,
  app,
  appUpdate,
  signIn,
  uploads,
  announcements,
  community,
  relations,
  shareLinks,
  quickActions,
  petArea,
  petAlbum,
  virtualPetArea,
  vip,
]

const api = new Hono<Service>().use(knowCaller)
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
  /** What the app's own address leaves to the backend. */
  answers: (host: string, path: string) => isWebSite(host.split(':')[0]!) || /^\/(api|uploads)(\/|$)/.test(path),
}
