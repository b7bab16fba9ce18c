import { markRaw, shallowReactive, shallowRef, type Component } from 'vue'

import { failure, words } from '../failure'
import { log } from '../log'
import type { PhoneFailure } from '../types'
import { formatAddress, parseAddress } from './address'
import { channelPair, type ChannelListeners } from './channel'
import { opening, type Opening } from './opening'
import type { OpenPage, PageChannel, PageFlags, PageHooks, PageLoader, Query } from './types'

export interface PageRecord extends OpenPage {
  id: number
  /** Of the table at first; a page may name itself anew. */
  title: string
  flags: PageFlags
  component: Component
  hooks: PageHooks
  /** Set when another page opened this one and may listen to it. */
  openerChannel?: PageChannel
  shown: boolean
  /** It lay below by its address alone until the user came back to it. */
  reopened: boolean
  place: 'top' | 'below' | 'leaving'
  motion: Motion
  /** The colour behind the page; of the table at first, and the app's own without one. */
  ground?: string
  /** What on the page can say that it loads, each asked whether it does so now. */
  loadingSigns: Set<() => boolean>
  opening: Opening
}

export type Motion = 'push' | 'pop' | 'none'

interface PagesConfig {
  table: Record<string, PageFlags>
  loaders: Record<string, PageLoader>
  /** Told of what fails in a page's script or in one of its hooks. */
  onFailure(error: unknown, where?: { page: OpenPage & { component: Component }; hook: string }): void
  /**
   * Told when the script of a page can't be fetched: the network is gone, or a newer release has taken its place. `below`
   * are the addresses of the pages that it would have lain above.
   */
  onUnfetched?(url: string, below: string[]): void
  watch?: PageWatcher
}

/** How a move fails; `told` when the user knows why already. */
export interface MoveFailure extends PhoneFailure {
  told?: true
}

class Unfetched extends Error {}

/** Hears every page come into sight and go out of it. */
export interface PageWatcher {
  shown?(page: OpenPage): void
  hidden?(page: OpenPage): void
}

const MOST_PAGES = 30

/** In drawing order: kept tabs first, then the stack. One that was closed is among them until it has slid away. */
export const mountedPages = shallowReactive<PageRecord[]>([])
export const stack = shallowRef<PageRecord[]>([])

let config: PagesConfig = { table: {}, loaders: {}, onFailure: error => log.error('a page failed', error) }
let nextId = 1
let moves: Promise<unknown> = Promise.resolve()
const underWay = new Map<string, Promise<PageChannel>>()

export function setUpPages(next: PagesConfig) {
  config = next
}

/** After a reload the pages below lie there by their address alone, and open anew once the user comes back to them. */
const isDrawn = (page?: PageRecord) => mountedPages.some(one => one === page)

/** The open pages that are drawn, and the tabs that wait. */
export const livingPages = () => mountedPages.filter(page => page.place !== 'leaving')

/** A page is being fetched or drawn, to lie above the one on top. */
export const isOpening = () => underWay.size > 0

/** The open pages, the one on top last. */
export const openPages = (): readonly PageRecord[] => stack.value
export const topPage = (): PageRecord | undefined => stack.value.at(-1)

/** The entry page of the table, as an address. */
export function entryAddress(): string {
  const entry = Object.entries(config.table).find(([, flags]) => flags.entry)
  return `/${entry?.[0] ?? ''}`
}

const scriptOf = (route: string) => (Object.hasOwn(config.loaders, route) ? config.loaders[route] : undefined)

export const canOpen = (url: string) => scriptOf(parseAddress(url).route) !== undefined

/** Fetches a page ahead, so that it opens at once. What fails now is tried again, and told, when the page is opened. */
export const preloadPage = (url: string) => void scriptOf(parseAddress(url).route)?.().catch(() => {})

/** Opens a page above the one on top; answers the opened page's channel. */
export function navigateTo(url: string, listeners?: ChannelListeners): Promise<PageChannel> {
  // A second tap before the page is there must not open it twice.
  const pending = underWay.get(url)
  if (pending) return pending
  const opened = move('navigateTo', async () => {
    if (stack.value.filter(isDrawn).length >= MOST_PAGES) throw new Error('too many pages are open')
    return (await draw(url, { motion: 'push', listeners, below: stack.value })).channel
  })
  underWay.set(url, opened)
  const forget = () => void underWay.delete(url)
  opened.then(forget, forget)
  return opened
}

export const redirectTo = (url: string) =>
  move('redirectTo', async () => {
    const replaced = topPage()
    await draw(url, { below: stack.value.slice(0, -1) })
    if (replaced) close(replaced)
  })

/** Closes all pages for this one; `below` are the addresses that back leads to from there. */
export const reLaunch = (url: string, below: string[] = []) =>
  move('reLaunch', async () => {
    const closing = livingPages()
    const undrawn = below.filter(canOpen).map(address => newRecord(address, {}, () => {}))
    await draw(url, { tabs: true, below: undrawn })
    for (const page of closing) close(page)
  })

export const switchTab = (url: string) =>
  move('switchTab', async () => {
    const { route } = parseAddress(url)
    if (config.table[route]?.tab === undefined) throw new Error(`"${route}" is no tab page`)
    const closing = stack.value.filter(page => page.flags.tab === undefined)
    const kept = livingPages().find(page => page.route === route)
    if (kept) {
      const left = topPage()
      if (left && left !== kept) hide(left)
      setStack([kept])
    } else {
      // A tab page takes no query: it would come only with the first switch.
      await draw(route, { tabs: true, below: [] })
    }
    for (const page of closing) close(page)
    if (kept) show(kept)
  })

export function navigateBack(delta = 1): Promise<void> {
  const left = topPage()
  return move('navigateBack', async () => {
    // A page below that opens anew takes its time: a second tap meant the same way back.
    if (left?.motion === 'pop') return
    if (stack.value.length < 2) throw new Error('no page lies below')
    const keep = Math.max(1, stack.value.length - delta)
    const closing = stack.value.slice(keep)
    const top = closing.at(-1)
    const below = stack.value[keep - 1]!
    if (isDrawn(below)) setStack(stack.value.slice(0, keep))
    else await reopen(below)
    for (const page of closing) close(page, page === top ? 'pop' : 'none')
    show(stack.value.at(-1)!)
  })
}

async function reopen(page: PageRecord) {
  try {
    await draw(addressOf(page), { tabs: true, reopened: true, below: stack.value.slice(0, stack.value.indexOf(page)) })
  } catch (error) {
    // The next press passes over a page that is broken. One that can't be fetched may be there by then.
    if (!(error instanceof Unfetched)) setStack(stack.value.filter(one => one !== page))
    throw error
  }
}

/**
 * Moves run one after another. One that can't be made is logged and rejects with `{errMsg}`;
 * most callers don't wait for it, so the promise is already marked as handled.
 */
function move<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const moved = moves.then(run).catch((error: unknown): never => {
    const failed: MoveFailure = { ...failure(`${name}:fail ${words(error)}`), ...(error instanceof Unfetched && { told: true }) }
    log.warn(failed.errMsg)
    throw failed
  })
  moves = moved.catch(() => {})
  return moved
}

/** Resolves when every move asked for so far is over. */
export const movesDone = () => moves

interface Arrival {
  below: PageRecord[]
  tabs?: boolean
  reopened?: boolean
  motion?: Motion
  listeners?: ChannelListeners
}

/** Opens a page and waits until it is drawn. One that fails on the way leaves everything as it was. */
async function draw(url: string, { below, tabs = false, reopened = false, motion = 'none', listeners }: Arrival) {
  const component = await fetchPage(url, tabs, below)
  const channels = channelPair(listeners)
  const page = newRecord(url, component, () => {
    const covered = topPage()
    setStack([...below, page])
    call(page, 'load', page.query)
    if (covered) hide(covered)
    show(page)
  })
  Object.assign(page, { motion, reopened })
  if (listeners) page.openerChannel = channels.opened

  const before = stack.value
  mountedPages.push(page)
  try {
    await page.opening.drawn
  } catch (error) {
    remove(page)
    setStack(before)
    if (before.length) show(before.at(-1)!)
    throw new Error(`page "${page.route}" could not be drawn: ${words(error)}`)
  }
  return { channel: channels.opener }
}

async function fetchPage(url: string, tabs: boolean, below: PageRecord[]): Promise<Component> {
  const { route } = parseAddress(url)
  const load = scriptOf(route)
  const flags = Object.hasOwn(config.table, route) ? config.table[route] : undefined
  if (!flags || !load) throw new Error(`page "${route}" is not found`)
  if (!tabs && flags.tab !== undefined) throw new Error(`"${route}" is a tab page`)
  try {
    return (await load()).default
  } catch (error) {
    tellUnfetched(error, url, below)
    throw new Unfetched(`page "${route}" could not be fetched`)
  }
}

/** What can't be fetched is a page, or else a part of the one on top. */
export function tellUnfetched(error: unknown, url = addressOf(topPage()!), below = stack.value.slice(0, -1)) {
  config.onFailure(error)
  config.onUnfetched?.(url, below.map(addressOf))
}

function newRecord(url: string, component: Component, enter: () => void): PageRecord {
  const { route, query } = parseAddress(url)
  const flags = config.table[route]!
  return shallowReactive({
    id: nextId++,
    route,
    query,
    flags,
    title: flags.title ?? '',
    ground: flags.ground,
    component: markRaw(component),
    hooks: {
      load: [],
      show: [],
      ready: [],
      hide: [],
      unload: [],
      scroll: [],
      reachBottom: [],
      pullDownRefresh: [],
      share: [],
      shareTimeline: [],
    },
    shown: false,
    reopened: false,
    place: 'top',
    motion: 'none',
    loadingSigns: markRaw(new Set<() => boolean>()),
    opening: markRaw(opening(enter)),
  })
}

function setStack(pages: PageRecord[]) {
  stack.value = pages
  for (const page of livingPages()) page.place = page === pages.at(-1) ? 'top' : 'below'
}

let inFront = true

/** While the user is in another app, the page on top is out of sight, and one that opens meanwhile waits. */
export function followApp(front: boolean) {
  inFront = front
  const top = topPage()
  if (top) (front ? show : hide)(top)
}

function show(page: PageRecord) {
  if (page.shown || !inFront) return
  page.shown = true
  call(page, 'show')
  config.watch?.shown?.(page)
}

function hide(page: PageRecord) {
  if (!page.shown) return
  page.shown = false
  call(page, 'hide')
  config.watch?.hidden?.(page)
}

function close(page: PageRecord, motion: Motion = 'none') {
  hide(page)
  call(page, 'unload')
  page.motion = motion
  page.place = 'leaving'
  if (motion === 'none') remove(page)
}

/**
 * Puts a fresh page of the same address in the place of each that `isForeign` names. What was opened to hand something
 * back, what has a personal address and tabs that nobody looks at close instead.
 */
export const renewPages = (isForeign: (page: OpenPage) => boolean) =>
  move('renewPages', async () => {
    // Nobody knows any more whose the others were.
    setStack(stack.value.filter(page => isDrawn(page) || !page.flags.personal))
    const drawing = livingPages()
      .filter(isForeign)
      .map(page => {
        const others = stack.value.filter(one => one !== page)
        const closes = page.openerChannel || page.flags.personal || others.length === stack.value.length
        if (!closes || !isDrawn(others.at(-1))) return renew(page)
        setStack(others)
        return close(page)
      })
    await Promise.all(drawing)
    show(topPage()!)
  })

async function renew(page: PageRecord) {
  const fresh = newRecord(addressOf(page), page.component, () => void call(fresh, 'load', fresh.query))
  mountedPages.splice(mountedPages.indexOf(page), 0, fresh)
  setStack(stack.value.map(one => (one === page ? fresh : one)))
  close(page)
  await fresh.opening.drawn.catch((error: unknown) => log.error(`page "${page.route}" could not be drawn anew`, error))
}

/** Takes a page out of the view, at the end of its way out. */
export function remove(page: PageRecord) {
  const index = mountedPages.indexOf(page)
  if (index >= 0) mountedPages.splice(index, 1)
}

/** Runs the page's hooks; one that fails is reported and stops none of the others. */
export function call<Name extends keyof PageHooks>(page: PageRecord, name: Name, ...args: Parameters<PageHooks[Name][number]>): unknown[] {
  return [...page.hooks[name]].map(hook => {
    try {
      return (hook as (...given: typeof args) => unknown)(...args)
    } catch (error) {
      log.error(`the ${name} hook of "${page.route}" failed`, error)
      config.onFailure(error, { page, hook: name })
      return undefined
    }
  })
}

export const addressOf = (page: { route: string; query: Query }) => formatAddress(page.route, page.query)
