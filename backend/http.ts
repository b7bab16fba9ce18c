import { Hono, type MiddlewareHandler } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'

import type { Call, Service } from './call'
import { notFound, refuse, type Refusal } from './refusal'
import { userOfToken } from './user/sessions'
import type { User } from './user/users'

export * from './input'
export type { Call, Service }
export { notFound, refuse }

/** The endpoints of one area. */
export const area = () => new Hono<Service>()

/** A picture of the backend's own, named by its path and nothing else. */
const PICTURE = /^\/uploads\/[\w./-]+$/

/** As JSON, in which the backend's pictures have the address that was asked. */
export const jsonFrom = (origin: string, data: object) =>
  JSON.stringify(data, (_, value: unknown) => (typeof value === 'string' && PICTURE.test(value) ? origin + value : value))

/** The answer that every call gets; `Data` is the record that the app reads, and whoever answers with one names it. */
export function ok<Data = never>(call: Call, data: NoInfer<Data> | null = null, message = 'ok') {
  const { origin } = new URL(call.req.url)
  const body = jsonFrom(origin, { status: 'success', success: true, code: 'OK', message, data })
  return call.body(body, 200, { 'Content-Type': 'application/json' })
}

export function failed(call: Call, { status, code, message, data }: Refusal) {
  return call.json({ status: 'error', success: false, code, message, data }, status as ContentfulStatusCode)
}

/** Knows the caller when a token comes along; an unknown or expired token is refused even where guests may ask. */
export const knowCaller: MiddlewareHandler<Service> = async (call, next) => {
  const token = call.req.header('authorization')?.replace(/^Bearer\s+/i, '')
  if (token) {
    const user = userOfToken(token) ?? refuse(401, 'TOKEN_EXPIRED', '登录已过期，请重新登录')
    if (user.disabled) refuse(403, 'USER_DISABLED', '账号已被封禁', { reason: user.disabled })
    call.set('user', user)
    call.set('token', token)
  }
  await next()
}

export const signedIn: MiddlewareHandler<Service> = async (call, next) => {
  caller(call)
  await next()
}

/** The signed-in user who asks. */
export const caller = (call: Call): User => call.get('user') ?? refuse(401, 'LOGIN_REQUIRED', '请先登录')
