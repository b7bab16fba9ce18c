import { markRaw, ref, shallowReactive, shallowRef, type Component } from 'vue'

import { failure, words } from '../failure'
import { log } from '../log'
import type { PhoneFailure } from '../types'
import { formatAddress, parseAddress } from './address'
import { channelPair, type ChannelListeners } from './channel'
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
  place: 'top' | 'below' | 'leaving'
  motion: Motion
  failed: boolean
  /** Runs between the page's setup and its first render. */
  enter(): void
  /** Settles once the page has drawn itself, or could not. */
  settle(error?: unknown): void
}

export type Motion = 'push' | 'pop' | 'none'

interface PagesConfig {
  table: Record<string, PageFlags>
  loaders: Record<string, PageLoader>
  /** Told of a page that could not be drawn. */
  onFailure(error: unknown): void
  watch?: PageWatcher
}

/** Hears every page come into sight and go out of it. */
export interface PageWatcher {
  shown?(page: OpenPage): void
  hidden?(page: OpenPage): void
}

const MOST_PAGES = 30

/** All pages that are alive, in drawing order: kept tabs first, then the stack. */
export const alivePages = shallowReactive<PageRecord[]>([])
export const stack = shallowRef<PageRecord[]>([])
/** A page is on its way in; the one below still shows. */
export const moving = ref(false)

let config: PagesConfig = { table: {}, loaders: {}, onFailure: error => log.error('a page failed', error) }
let nextId = 1
let moves: Promise<unknown> = Promise.resolve()
const opening = new Map<string, Promise<PageChannel>>()

export function setUpPages(next: PagesConfig) {
  config = next
}

/** A page is being fetched or drawn, to lie above the one on top. */
export const isOpening = () => opening.size > 0

/** The open pages, the one on top last. */
export const openPages = (): readonly PageRecord[] => stack.value
export const topPage = (): PageRecord | undefined => stack.value.at(-1)

/** The entry page of the table, as an address. */
export function entryAddress(): string {
  const entry = Object.entries(config.table).find(([, flags]) => flags.entry)
  return `/${entry?.[0] ?? ''}`
}

export const canOpen = (url: string) => parseAddress(url).route in config.loaders

/** Fetches a page ahead, so that it opens at once. What fails now is tried again, and told, when the page is opened. */
export const preloadPage = (url: string) => void config.loaders[parseAddress(url).route]?.().catch(() => {})

/** Opens a page above the one on top; answers the opened page's channel. */
export function navigateTo(url: string, listeners?: ChannelListeners): Promise<PageChannel> {
  // A second tap before the page is there must not open it twice.
  const pending = opening.get(url)
  if (pending) return pending
  const opened = move('navigateTo', async () => {
    if (stack.value.length >= MOST_PAGES) throw new Error('too many pages are open')
    return (await draw(url, { motion: 'push', listeners, place: page => [...stack.value, page] })).channel
  })
  opening.set(url, opened)
  const forget = () => void opening.delete(url)
  opened.then(forget, forget)
  return opened
}

export const redirectTo = (url: string) =>
  move('redirectTo', async () => {
    const replaced = topPage()
    await draw(url, { place: page => [...stack.value.slice(0, -1), page] })
    if (replaced) close(replaced)
  })

export const reLaunch = (url: string) =>
  move('reLaunch', async () => {
    const closing = alivePages.filter(page => page.place !== 'leaving')
    await draw(url, { tabs: true, place: page => [page] })
    for (const page of closing) close(page)
  })

export const switchTab = (url: string) =>
  move('switchTab', async () => {
    const { route } = parseAddress(url)
    if (config.table[route]?.tab === undefined) throw new Error(`"${route}" is no tab page`)
    const closing = stack.value.filter(page => page.flags.tab === undefined)
    const kept = alivePages.find(page => page.route === route && page.place !== 'leaving')
    if (kept) {
      const left = topPage()
      if (left && left !== kept) hide(left)
      setStack([kept])
    } else {
      // A tab page takes no query: it would come only with the first switch.
      await draw(route, { tabs: true, place: page => [page] })
    }
    for (const page of closing) close(page)
    if (kept) show(kept)
  })

export const navigateBack = (delta = 1) =>
  move('navigateBack', async () => {
    if (stack.value.length < 2) throw new Error('no page lies below')
    const keep = Math.max(1, stack.value.length - delta)
    const closing = stack.value.slice(keep)
    const top = closing.at(-1)
    setStack(stack.value.slice(0, keep))
    for (const page of closing) close(page, page === top ? 'pop' : 'none')
    show(stack.value.at(-1)!)
  })

/**
 * Moves run one after another. One that can't be made is logged and rejects with `{errMsg}`;
 * most callers don't wait for it, so the promise is already marked as handled.
 */
function move<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const moved = moves.then(run).catch((error: unknown): never => {
    const failed: PhoneFailure = failure(`${name}:fail ${words(error)}`)
    log.warn(failed.errMsg)
    throw failed
  })
  moves = moved.catch(() => {})
  return moved
}

/** Resolves when every move asked for so far is over. */
export const movesDone = () => moves

interface Opening {
  /** The stack once the page is there. */
  place(page: PageRecord): PageRecord[]
  tabs?: boolean
  motion?: Motion
  listeners?: ChannelListeners
}

async function draw(url: string, { place, tabs = false, motion = 'none', listeners }: Opening) {
  const { route, query } = parseAddress(url)
  const flags = config.table[route]
  const load = config.loaders[route]
  if (!flags || !load) throw new Error(`page "${route}" is not found`)
  if (!tabs && flags.tab !== undefined) throw new Error(`"${route}" is a tab page`)

  const component = await load().then(
    module => module.default,
    (error: unknown) => {
      config.onFailure(error)
      throw new Error(`page "${route}" could not be fetched`)
    },
  )
  const channels = channelPair(listeners)
  let settle: PageRecord['settle'] = () => {}
  const drawn = new Promise<void>((resolve, reject) => {
    settle = error => (error === undefined ? resolve() : reject(error as Error))
  })
  const page: PageRecord = shallowReactive({
    id: nextId++,
    route,
    query,
    flags,
    title: flags.title ?? '',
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
    openerChannel: listeners && channels.opened,
    shown: false,
    place: 'top',
    motion,
    failed: false,
    settle,
    enter() {
      if (page.failed) return
      const covered = topPage()
      setStack(place(page))
      call(page, 'load', page.query)
      if (covered) hide(covered)
      show(page)
    },
  })
  const before = stack.value
  alivePages.push(page)
  try {
    await drawn
  } catch (error) {
    remove(page)
    setStack(before)
    if (before.length) show(before.at(-1)!)
    throw new Error(`page "${route}" could not be drawn: ${words(error)}`)
  }
  return { channel: channels.opener }
}

function setStack(pages: PageRecord[]) {
  stack.value = pages
  for (const page of alivePages) if (page.place !== 'leaving') page.place = page === pages.at(-1) ? 'top' : 'below'
}

export function show(page: PageRecord) {
  if (page.shown) return
  page.shown = true
  call(page, 'show')
  config.watch?.shown?.(page)
}

export function hide(page: PageRecord) {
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

/** Takes a page out of the view, at the end of its way out. */
export function remove(page: PageRecord) {
  const index = alivePages.indexOf(page)
  if (index >= 0) alivePages.splice(index, 1)
}

/** Runs the page's hooks; one that fails is reported and stops none of the others. */
export function call<Name extends keyof PageHooks>(page: PageRecord, name: Name, ...args: Parameters<PageHooks[Name][number]>): unknown[] {
  return [...page.hooks[name]].map(hook => {
    try {
      return (hook as (...given: typeof args) => unknown)(...args)
    } catch (error) {
      log.error(`the ${name} hook of "${page.route}" failed`, error)
      config.onFailure(error)
      return undefined
    }
  })
}

export const addressOf = (page: { route: string; query: Query }) => formatAddress(page.route, page.query)
