import { randomBytes } from 'node:crypto'

import { area, bodyOf, caller, ok, refuse, signedIn } from '../http'
import { MINUTE } from '../times'
import type { User } from './users'

const LIFE = 2 * MINUTE

const tickets = new Map<string, { user: User; expiresAt: number }>()

/** Signs a user in on a page of the web site that the app shows. */
function newWebTicket(user: User): string {
  const ticket = randomBytes(24).toString('base64url')
  tickets.set(ticket, { user, expiresAt: Date.now() + LIFE })
  return ticket
}

/** Each ticket serves once. */
export function redeemWebTicket(ticket = ''): User | undefined {
  const known = tickets.get(ticket)
  tickets.delete(ticket)
  return known && known.expiresAt > Date.now() ? known.user : undefined
}

const OWN_SITE = /^https:\/\/([\w-]+\.)*pawlyra\.example(\/|\?|$)/

export const webTickets = area()

webTickets.post('/webview-auth/ticket', signedIn, async call => {
  const { targetUrl } = await bodyOf(call)
  if (!OWN_SITE.test(String(targetUrl))) refuse(400, 'UNTRUSTED_TARGET', '该页面不支持自动登录')
  return ok<{ ticket: string }>(call, { ticket: newWebTicket(caller(call)) })
})
