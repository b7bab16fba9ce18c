import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, nextTick, ref, type Component } from 'vue'

type Phone = typeof import('@/phone')

let phone: Phone
let heard: string[]
const errors: unknown[] = []

const table = {
  'pages/start': { entry: true, quit: true },
  'pages/home': { tab: 0, quit: true },
  'pages/me': { tab: 1, quit: true },
  'pages/detail': {},
  'pages/broken': {},
  'pages/lost': {},
  'pages/unbuilt': {},
}

/** A page that writes down what happens to it. */
const page = (name: string, more: () => void = () => {}): Component =>
  defineComponent(() => {
    const note = (what: string) => () => void heard.push(`${name} ${what}`)
    note('setup')()
    phone.onLoad(query => void heard.push(`${name} load ${JSON.stringify(query)}`))
    phone.onShow(note('show'))
    phone.onReady(note('ready'))
    phone.onHide(note('hide'))
    phone.onUnload(note('unload'))
    more()
    return () => h('p', name)
  })

const built = (component: Component) => async () => ({ default: component })

beforeEach(() => start())

async function start(address = '/', state: unknown = null) {
  vi.resetModules()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  document.body.innerHTML = '<div id="phone"><div id="app"></div></div>'
  history.replaceState(state, '', address)
  heard = []
  errors.length = 0
  phone = await import('@/phone')
  phone.usePhone((await import('@/phone/browser')).browserPhone())
  const app = createApp(phone.PageStack)
  app.config.errorHandler = error => errors.push(error)
  await phone.startPages(app, {
    table,
    onUnfetched: (url, below) => void heard.push(['unfetched', url, ...below].join(' ')),
    loaders: {
      'pages/start': built(page('start')),
      'pages/home': built(page('home')),
      'pages/me': built(page('me')),
      'pages/detail': built(page('detail', () => phone.openerChannel()?.on('greet', word => heard.push(`detail hears ${word}`)))),
      'pages/broken': built(
        page('broken', () => {
          throw new Error('no luck')
        }),
      ),
      'pages/lost': () => Promise.reject(new Error('chunk is gone')),
    },
  })
}

const routes = () => phone.openPages().map(({ route }) => route)

it('runs the hooks of a page in order, and tells the page that opened it', async () => {
  heard = []
  const channel = await phone.navigateTo('/pages/detail?id=3&name=%E7%8C%AB', { pick: (word: never) => heard.push(`start hears ${word}`) })
  expect(heard).toEqual(['detail setup', 'detail load {"id":"3","name":"%E7%8C%AB"}', 'start hide', 'detail show', 'detail ready'])
  channel.emit('greet', 'hello')
  expect(heard.at(-1)).toBe('detail hears hello')
  await expect.poll(() => location.hash).toBe('#/pages/detail?id=3&name=%E7%8C%AB')

  heard = []
  await phone.navigateBack()
  expect(heard).toEqual(['detail hide', 'detail unload', 'start show'])
})

it('creates tab pages once and closes what lies over them', async () => {
  await phone.switchTab('/pages/home?x=1')
  await phone.navigateTo('/pages/detail')
  heard = []
  await phone.switchTab('/pages/me')
  expect(routes()).toEqual(['pages/me'])
  expect(heard).toEqual(['me setup', 'me load {}', 'detail hide', 'me show', 'me ready', 'detail unload'])
  heard = []
  await phone.switchTab('/pages/home')
  expect(heard).toEqual(['me hide', 'home show'])
})

it('shows a page that opened out of sight only once the user is back in the app', async () => {
  const { raiseVisibility } = await import('../browser/lifecycle')
  raiseVisibility(false)
  heard = []
  await phone.navigateTo('/pages/detail')
  expect(heard).toEqual(['detail setup', 'detail load {}', 'detail ready'])
  raiseVisibility(true)
  expect(heard.at(-1)).toBe('detail show')
})

it('refuses the moves that break its rules, and stays where it was', async () => {
  const moves: [string, () => Promise<unknown>][] = [
    ['an unknown page', () => phone.navigateTo('/pages/nowhere')],
    ['a page that is not built', () => phone.navigateTo('/pages/unbuilt')],
    ['pushing a tab page', () => phone.navigateTo('/pages/home')],
    ['replacing by a tab page', () => phone.redirectTo('/pages/home')],
    ['switching to what is no tab', () => phone.switchTab('/pages/detail')],
    ['going back with nothing below', () => phone.navigateBack()],
  ]
  for (const [what, move] of moves) {
    await expect(move(), what).rejects.toMatchObject({ errMsg: expect.stringContaining(':fail') })
    expect(routes(), what).toEqual(['pages/start'])
  }
})

it('keeps the page below usable when the next one breaks', async () => {
  await expect(phone.navigateTo('/pages/broken')).rejects.toMatchObject({ errMsg: expect.stringContaining('no luck') })
  expect(errors).toHaveLength(1)
  await expect(phone.navigateTo('/pages/lost')).rejects.toMatchObject({ errMsg: expect.stringContaining('could not be fetched') })
  expect(document.querySelectorAll('.page')).toHaveLength(1)
  expect(document.querySelector('.page')?.hasAttribute('inert')).toBe(false)
  await phone.navigateTo('/pages/detail')
  expect(routes()).toEqual(['pages/start', 'pages/detail'])
})

it('keeps what the phone itself draws to the page that asked for it', async () => {
  const { dialogs, pickers } = phone.phone
  const sheet = dialogs.actionSheet({ itemList: ['one'] })
  await Promise.all([expect(sheet).rejects.toMatchObject({ errMsg: 'showActionSheet:fail cancel' }), phone.navigateTo('/pages/detail')])
  // Its script is still on its way.
  const day = pickers.date()
  await phone.navigateBack()
  expect([await day, document.querySelector('[role="dialog"]')]).toEqual([undefined, null])
})

it('tells of a sheet that could not be fetched, and fetches it again when it opens the next time', async () => {
  const open = ref(false)
  const load = vi.fn(built(page('sheet'))).mockRejectedValueOnce(new Error('the line is cut'))
  const { sheet, preload } = phone.useLateSheet(
    load,
    () => open.value,
    () => (open.value = false),
  )
  preload()
  await nextTick()
  expect(heard).not.toContain('unfetched /pages/start')
  load.mockRejectedValueOnce(new Error('the line is cut'))
  open.value = true
  await expect.poll(() => [open.value, heard.at(-1)]).toEqual([false, 'unfetched /pages/start'])
  open.value = true
  await expect.poll(() => sheet.value).toBeDefined()
  expect(open.value).toBe(true)
})

it('tells of wheels and photos that could not be fetched', async () => {
  const scripts = ['@/phone/browser/pickers', '@/phone/browser/preview']
  for (const script of scripts) {
    vi.doMock(script, () => {
      throw new Error('the line is cut')
    })
  }
  heard = []
  const { images, pickers } = phone.phone
  expect([await pickers.date(), await images.preview({ urls: ['/cat.jpg'] })]).toEqual([undefined, undefined])
  expect(heard).toEqual(['unfetched /pages/start', 'unfetched /pages/start'])
  scripts.forEach(script => vi.doUnmock(script))
})

it('opens a page once however often it is tapped', async () => {
  await Promise.all([phone.navigateTo('/pages/detail?id=1'), phone.navigateTo('/pages/detail?id=1')])
  expect(routes()).toEqual(['pages/start', 'pages/detail'])
})

it('stands after a reload where it stood, and opens the pages below once the user comes back to them', async () => {
  const added = vi.spyOn(history, 'pushState')
  await start('/#/pages/me', { depth: 1, below: ['/pages/home', '/pages/gone', '/pages/detail?id=1', '/pages/detail?id=2'] })
  expect([heard[0], routes()]).toEqual(['me setup', ['pages/home', 'pages/detail', 'pages/detail', 'pages/me']])
  heard = []
  // A second tap while that page is on its way doesn't close it too.
  await Promise.all([phone.navigateBack(2), phone.navigateBack()])
  expect(heard).toEqual(['detail setup', 'detail load {"id":"1"}', 'me hide', 'detail show', 'detail ready', 'me unload'])
  expect(routes()).toEqual(['pages/home', 'pages/detail'])
  // No touch has led to more of them: a browser would pass over the whole app.
  expect(added).not.toHaveBeenCalled()
})

it('goes back also from a page that has just taken the place of another', async () => {
  await phone.navigateTo('/pages/detail?id=1')
  await Promise.all([phone.redirectTo('/pages/detail?id=2'), phone.navigateBack()])
  expect(routes()).toEqual(['pages/start'])
})

it('passes over a page below that is broken', async () => {
  await start('/#/pages/detail', { depth: 1, below: ['/pages/home', '/pages/broken'] })
  await phone.navigateBack().catch(() => {})
  await phone.navigateBack()
  expect(routes()).toEqual(['pages/home'])
})

it('tells of a page that can’t be fetched, with those that it would have lain above', async () => {
  await start('/#/pages/detail', { depth: 1, below: ['/pages/home', '/pages/lost'] })
  heard = []
  await phone.navigateBack().catch(() => {})
  await phone.redirectTo('/pages/lost?id=3').catch(() => {})
  expect(heard).toEqual(['unfetched /pages/lost /pages/home', 'unfetched /pages/lost?id=3 /pages/home /pages/lost'])
})

it('reports the end again to whoever goes up a little and comes back', async () => {
  const scroller = document.querySelector<HTMLElement>('.page__scroller')!
  let reached = 0
  const { topPage } = await import('./stack')
  topPage()!.hooks.reachBottom.push(() => (reached += 1))
  for (const [name, value] of Object.entries({ scrollHeight: 1500, clientHeight: 600 })) Object.defineProperty(scroller, name, { value })
  const scrollTo = (top: number) => {
    scroller.scrollTop = top
    scroller.dispatchEvent(new Event('scroll'))
    return reached
  }
  expect([100, 500, 900, 880, 900, 800, 900].map(scrollTo)).toEqual([1, 1, 1, 1, 1, 1, 2])
})
