import { backend } from '../backend'
import { users } from '../backend/user/users'

interface Answer<Data> {
  http: number
  code: string
  message: string
  data: Data
}

const tokens = new Map<string, string>()

async function send<Data>(method: string, path: string, body?: object, token = '', device = 'phone-1'): Promise<Answer<Data>> {
  const headers = { ...(device && { 'x-client-device-id': device }), ...(token && { Authorization: `Bearer ${token}` }) }
  const answer = await backend.fetch(new Request(`http://localhost/api${path}`, { method, headers, body: body && JSON.stringify(body) }))
  return { http: answer.status, ...((await answer.json()) as Omit<Answer<Data>, 'http'>) }
}

async function signIn(nickname: string): Promise<string> {
  const user = users.find(one => one.nickname === nickname)
  if (!user) throw new Error(`no sample user "${nickname}"`)
  const { data } = await send<{ token: string }>('POST', '/user/login/password', { identifier: user.phone, password: user.password })
  tokens.set(nickname, data.token)
  return data.token
}

/** Asks the local backend as the sample user with this nickname; without one as a guest. */
export async function call<Data = Record<string, unknown>>(who: string, method: string, path: string, body?: object) {
  return send<Data>(method, path, body, who && (tokens.get(who) ?? (await signIn(who))))
}

/** As somebody who brings a token of their own. */
export const callWith = send
