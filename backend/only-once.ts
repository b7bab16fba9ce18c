import type { MiddlewareHandler } from 'hono'

import type { Service } from './http'

const MOST = 1000
const answers = new Map<string, Promise<Response>>()

/** The same call that comes again under its key isn't done again: it gets the first one's answer. */
export const onlyOnce: MiddlewareHandler<Service> = async (call, next) => {
  const key = call.req.header('idempotency-key')
  if (!key) return next()
  const own = JSON.stringify([key, call.get('user')?.id, call.req.method, call.req.url, await call.req.text()])
  const first = answers.get(own)
  if (first) return (await first).clone()
  const done = next().then(() => call.res.clone())
  answers.set(own, done)
  if (answers.size > MOST) answers.delete(answers.keys().next().value!)
  await done
}
