import type { MiddlewareHandler } from 'hono'

import type { Service } from './http'

const MOST = 1000
const answers = new Map<string, Promise<Response>>()

/** A call that comes again under the same key isn't done again: it gets the first one's answer. */
export const onlyOnce: MiddlewareHandler<Service> = async (call, next) => {
  const key = call.req.header('idempotency-key')
  if (!key) return next()
  const own = `${call.get('user')?.id ?? 'guest'} ${key}`
  const first = answers.get(own)
  if (first) return (await first).clone()
  const done = next().then(() => call.res.clone())
  answers.set(own, done)
  if (answers.size > MOST) answers.delete(answers.keys().next().value!)
  await done
}
