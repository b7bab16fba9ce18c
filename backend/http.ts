import { Hono, type Context, type MiddlewareHandler } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'

import { refuse, type Refusal } from './refusal'
import { userOfToken } from './user/sessions'
import type { User } from './user/users'

export { refuse }

export interface Service {
  Variables: { user?: User }
}
export type Call = Context<Service>

/** The endpoints of one area. */
export const area = () => new Hono<Service>()

export const notFound = (message = '内容不存在或已被删除') => refuse(404, 'NOT_FOUND', message)

/** The answer that every call gets; pictures of the backend come back under the address that was asked. */
export function ok(call: Call, data: unknown = null, message = 'ok') {
  const body = JSON.stringify({ status: 'success', success: true, code: 'OK', message, data })
  return call.body(body.replaceAll('"/uploads/', `"${new URL(call.req.url).origin}/uploads/`), 200, { 'Content-Type': 'application/json' })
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
  }
  await next()
}

export const signedIn: MiddlewareHandler<Service> = async (call, next) => {
  caller(call)
  await next()
}

/** The signed-in user who asks. */
export const caller = (call: Call): User => call.get('user') ?? refuse(401, 'LOGIN_REQUIRED', '请先登录')

export type Input = Record<string, unknown>

/** The JSON body as a record; a body that is none counts as empty. */
export async function bodyOf(call: Call): Promise<Input> {
  const body: unknown = await call.req.json().catch(() => null)
  return typeof body === 'object' && body !== null && !Array.isArray(body) ? (body as Input) : {}
}

export interface TextRule {
  name: string
  min?: number
  max?: number
}

export function textOf(value: unknown, { name, min = 0, max = 500 }: TextRule): string {
  const text = typeof value === 'string' ? value.trim() : ''
  if (text.length < min) refuse(400, 'INVALID_INPUT', text ? `${name}太短了` : `请填写${name}`)
  if (text.length > max) refuse(400, 'INVALID_INPUT', `${name}不能超过${max}个字`)
  return text
}

export function oneOf<const Choice>(value: unknown, choices: readonly Choice[], name: string): Choice {
  return choices.find(choice => choice === value) ?? refuse(400, 'INVALID_INPUT', `${name}不正确`)
}

/** A positive whole number from the path, the query or the body. */
export function idOf(value: unknown): number {
  const id = Number(value)
  return Number.isInteger(id) && id > 0 ? id : notFound()
}

/** One page of a list, as most lists answer it. */
export function pageOf<Item>(call: Call, list: readonly Item[], most = 100) {
  const page = Math.max(1, Math.trunc(Number(call.req.query('page'))) || 1)
  const limit = Math.min(most, Math.max(1, Math.trunc(Number(call.req.query('limit'))) || 20))
  return {
    items: list.slice((page - 1) * limit, page * limit),
    pagination: { page, limit, total: list.length, pages: Math.ceil(list.length / limit) },
  }
}
