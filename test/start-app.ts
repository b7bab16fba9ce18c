import { vi } from 'vitest'
import type { App } from 'vue'

import type { SecureStorage } from '@/phone'
import type { Wire } from '@/phone/browser/network'
import type { KeyShelf } from '@/phone/simulated/key-store'
import type { ModelName } from '@/phone/simulated/models'

interface Start {
  phone?: ModelName | 'web'
  /** Nickname or phone number of a sample user. */
  signedIn?: string
  /** The page to start on; the app's own first page without it. */
  open?: string
  /** What the address holds before the "#", as a link from outside. */
  launch?: string
  now?: string
  /** Answers that hold from the start on; `answer` replaces one later. */
  answers?: Record<string, Answer>
}

interface Sent {
  method: string
  path: string
  query: Record<string, string>
  body: unknown
  header: Headers
}

/** `own` asks the local backend as if nothing were replaced. */
type Answer = (request: Sent, own: () => Promise<Response>) => unknown

interface HappyWindow {
  happyDOM: { setURL(url: string): void; setViewport(size: { width: number; height: number }): void }
}
const ORIGIN = 'http://localhost:3000'

/** What outlives the app on a phone: the backend, and the key under which the phone keeps secrets. */
interface World {
  backend: Pick<typeof import('../backend').backend, 'fetch' | 'connect'>
  shelf: KeyShelf
}

let closeRunning = async () => {}

/** An app that a test has left must not draw, ask or listen while the next one runs. */
export async function closeApp() {
  await closeRunning()
  closeRunning = async () => {}
}

/** What an app hears on the window and the document would outlive it. */
function recordListeners(target: EventTarget): () => void {
  const { addEventListener } = target
  const added: Parameters<EventTarget['addEventListener']>[] = []
  target.addEventListener = (...listening: Parameters<EventTarget['addEventListener']>) => {
    added.push(listening)
    addEventListener.apply(target, listening)
  }
  return () => {
    target.addEventListener = addEventListener
    for (const listening of added) target.removeEventListener(...listening)
  }
}

/** The whole app on a phone of its own, with its own backend, clock and network. */
export async function startApp(start: Start = {}, world?: World) {
  await closeApp()
  const { phone: model = 'android', signedIn, open = '', launch = '', now = '2026-03-10T10:00:00', answers: given = {} } = start
  vi.resetModules()
  vi.useFakeTimers({ now: new Date(now), toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] })
  if (!world) localStorage.clear()
  document.body.innerHTML = '<div id="phone"><div id="app"></div></div>'
  const { happyDOM } = window as unknown as HappyWindow
  happyDOM.setViewport({ width: 375, height: 667 })
  happyDOM.setURL(`${ORIGIN}/${launch ? `?${launch}` : ''}${open ? `#${open}` : ''}`)
  history.replaceState(null, '')

  const { backend } = world ?? (await import('../backend'))
  const sent: Sent[] = []
  const answers = new Map(Object.entries(given))
  const answerTo = ({ method, path }: Sent) => [...answers].findLast(([call]) => fits(call, method, path))?.[1]
  /** What takes real time: "settle" waits for it. */
  let pending = 0
  const watched = <Result>(work: Promise<Result>): Promise<Result> => {
    pending += 1
    return work.finally(() => (pending -= 1))
  }

  async function deliver(url: string, init: RequestInit = {}): Promise<Response> {
    const address = new URL(url, ORIGIN)
    const { signal: _, ...rest } = init
    const request: Sent = {
      method: init.method ?? 'GET',
      path: address.pathname.replace(/^\/api/, ''),
      query: Object.fromEntries(address.searchParams),
      body: typeof init.body === 'string' ? JSON.parse(init.body) : init.body,
      header: new Headers(init.headers),
    }
    sent.push(request)
    const own = () => watched(Promise.resolve(backend.fetch(new Request(address, rest))))
    const replaced = answerTo(request)?.(request, own)
    return replaced === undefined ? own() : answered(await replaced)
  }
  const wire: Wire = {
    fetch: deliver,
    async post(url, form, header, onProgress) {
      const response = await deliver(url, { method: 'POST', body: form, headers: header })
      onProgress?.(100)
      return { statusCode: response.status, data: await response.text() }
    },
    connect: (_, on) => connectTo(backend, on),
  }

  const modules = {
    phone: await import('@/phone'),
    browser: await import('@/phone/browser'),
    simulated: await import('@/phone/simulated'),
    keyStore: await import('@/phone/simulated/key-store'),
    stack: await import('@/phone/pages/stack'),
  }
  const forgetListeners = [window, document].map(recordListeners)
  const shelf = world?.shelf ?? modules.keyStore.memoryShelf()
  const phone = model === 'web' ? modules.browser.browserPhone(wire) : modules.simulated.simulatedPhone(model, { wire, shelf })
  if (phone.secureStorage) phone.secureStorage = watchedStorage(phone.secureStorage, watched)
  modules.phone.usePhone(phone)

  if (signedIn) {
    const { users } = await import('../backend/user/users')
    const { ownRecord } = await import('../backend/user/records')
    const { openSession } = await import('../backend/user/sessions')
    const user = users.find(({ nickname, phone: number }) => signedIn === nickname || signedIn === number)
    if (!user) throw new Error(`no sample user "${signedIn}"`)
    await phone.secureStorage?.setRefreshToken(openSession(user, phone.device.device?.().deviceId).refreshToken)
    phone.storage.set('auth', { sessionMode: 'strict', userInfo: ownRecord(user) })
  }

  const { openApp } = await import('@/app')
  const opened = openApp()

  /** Until nothing moves any more but the clock. */
  async function settle() {
    for (let quiet = 0; quiet < 4; quiet += 1) {
      await vi.advanceTimersByTimeAsync(0)
      await vi.dynamicImportSettled()
      await modules.stack.movesDone()
      if (pending) quiet = 0
    }
  }
  closeRunning = async () => {
    await settle()
    for (const forget of forgetListeners) forget()
    ;(document.querySelector('#app') as { __vue_app__?: App } | null)?.__vue_app__?.unmount()
  }
  await settle()
  await opened
  await settle()

  const top = () => document.querySelector<HTMLElement>('.page:not([inert])') ?? document.body

  /** Where a person can tap or read: the page on top and what lies over it. */
  const surface = () => [...document.querySelectorAll<HTMLElement>('#phone *')].filter(element => !element.closest('[inert]'))

  const nameOf = (element: Element) =>
    element.getAttribute('aria-label') ?? (element as HTMLInputElement).placeholder ?? element.textContent?.trim().replace(/\s+/g, ' ')

  function find(text: string, selector = '*'): HTMLElement {
    const named = surface().filter(element => element.matches(selector) && nameOf(element) === text)
    const found = named.at(-1) ?? surface().findLast(element => element.matches(selector) && element.textContent?.includes(text))
    if (!found) throw new Error(`"${text}" is not on the screen:\n${screen()}`)
    return found
  }
  const screen = () => {
    const shown = document.querySelector('#phone')!.cloneNode(true) as HTMLElement
    for (const hidden of shown.querySelectorAll('.page[inert]')) hidden.remove()
    return shown.textContent ?? ''
  }

  async function tap(
    text: string,
    selector = 'button, a, label, input, [role="button"], [role="tab"], [role="radio"], [role="checkbox"], [role="switch"]',
  ) {
    find(text, selector).click()
    await settle()
  }

  /** A finger that taps twice at one place: the second tap meets what the first has brought. */
  async function tapTwice(...texts: [string, string]) {
    for (const text of texts) {
      const button = find(text, 'button')
      Object.assign(document, { elementsFromPoint: () => [button], elementFromPoint: () => button })
      button.dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true, cancelable: true }))
      await settle()
    }
  }

  async function type(name: string, value: string) {
    const field = find(name, 'input, textarea') as HTMLInputElement
    field.value = value
    field.dispatchEvent(new Event('input', { bubbles: true }))
    await settle()
  }

  async function wait(ms: number) {
    await vi.advanceTimersByTimeAsync(ms)
    await settle()
  }

  /** Opens an address above the page on top. */
  async function go(address: string) {
    const opened = modules.phone.navigateTo(address)
    await settle()
    await opened
  }

  return {
    phone,
    modules,
    settle,
    find,
    /** Everything that can be read now. */
    text: screen,
    sees: (text: string) => screen().includes(text),
    /** Which of these texts can be read now. */
    seen: (...texts: string[]) => Object.fromEntries(texts.map(text => [text, screen().includes(text)])),
    route: () => top().dataset.page,
    tap,
    tapTwice,
    type,
    wait,
    /** One page back; fails when nothing lies below. */
    async back() {
      await modules.phone.navigateBack()
      await settle()
    },
    go,
    /** The session ends on the open page, and somebody signs in over it. */
    async signInAnew(phone: string) {
      const { clearSession } = await import('@/utils/api/session')
      await clearSession()
      await go('/pages/login/account')
      await type('请输入账号ID或手机号', phone)
      await type('请输入密码', 'pawlyra123')
      await tap('登录', 'button')
      await wait(1000)
    },
    /** A finger that moves over the element with this text, so many px to the right and down. */
    async swipe(text: string, right: number, down = 0) {
      const element = find(text)
      const touch = (type: string, part: number) => {
        const finger = { clientX: 180 + right * part, clientY: 300 + down * part }
        const event = new Event(type, { bubbles: true, cancelable: true })
        element.dispatchEvent(Object.assign(event, { touches: type === 'touchend' ? [] : [finger], changedTouches: [finger] }))
      }
      touch('touchstart', 0)
      for (const part of [0.25, 0.5, 0.75, 1]) touch('touchmove', part)
      touch('touchend', 1)
      await settle()
    },
    /** Closes the app and starts it again on the same phone; the clock goes on. */
    restart: (changes: Omit<Start, 'signedIn'> = {}) =>
      startApp({ ...start, now: new Date().toISOString(), answers: {}, ...changes, signedIn: undefined }, { backend, shelf }),
    requests: (method = '*', path = '*') => sent.filter(one => fits(`${method} ${path}`, one.method, one.path)),
    // Replaces an answer: 'GET /pets', or with stars 'DELETE /pets/*/expenses/*'. A record is the data of a good answer,
    // an Error a lost connection, a promise a slow one.
    answer(call: string, answer: Answer) {
      answers.delete(call)
      answers.set(call, answer)
    },
    /** Holds the backend's answer back: `arrived` once the backend has given it, on its way until `release()`. */
    hold(call: string) {
      let release = () => {}
      let arrive = () => {}
      const released = new Promise<void>(resolve => (release = resolve))
      const arrived = new Promise<void>(resolve => (arrive = resolve))
      answers.set(call, async (_, own) => {
        const answer = await own()
        arrive()
        await released
        return answer
      })
      return { arrived, release }
    },
  }
}

/** A line to the chat without a socket; each text arrives a moment later, as on a real one. */
function connectTo(backend: World['backend'], on: Parameters<Wire['connect']>[1]) {
  let open = true
  const later = (step: () => void) => queueMicrotask(() => open && step())
  const close = () =>
    later(() => {
      open = false
      line.closed()
      on.close()
    })
  const line = backend.connect({ send: text => later(() => on.text(text)), close })
  later(on.open)
  return { send: (text: string) => later(() => line.receive(text)), close }
}

/** A star stands for one part of a path, and alone for everything. */
function fits(call: string, method: string, path: string): boolean {
  const [wantedMethod, wantedPath = '*'] = call.split(' ')
  if (wantedMethod !== '*' && wantedMethod !== method) return false
  if (wantedPath === '*') return true
  const [wanted, parts] = [wantedPath.split('/'), path.split('/')]
  return wanted.length === parts.length && wanted.every((part, index) => part === '*' || part === parts[index])
}

/** Ciphers run on threads of their own. */
const watchedStorage = (storage: SecureStorage, watched: <Result>(work: Promise<Result>) => Promise<Result>): SecureStorage => ({
  setItem: (key, value) => watched(storage.setItem(key, value)),
  getItem: key => watched(storage.getItem(key)),
  removeItem: key => watched(storage.removeItem(key)),
  setRefreshToken: token => watched(storage.setRefreshToken(token)),
  getRefreshToken: () => watched(storage.getRefreshToken()),
  removeRefreshToken: () => watched(storage.removeRefreshToken()),
})

/** A refused answer of the backend, for `answer`. */
export const refusal = (status: number, code: string, message = '', data: unknown = null) =>
  new Response(JSON.stringify({ status: 'error', success: false, code, message, data }), { status })

function answered(answer: unknown): Response {
  if (answer instanceof Error) throw answer
  if (answer instanceof Response) return answer
  return new Response(JSON.stringify({ status: 'success', success: true, code: 'OK', message: 'ok', data: answer }), { status: 200 })
}
