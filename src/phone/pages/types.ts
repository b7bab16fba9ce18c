import type { Component } from 'vue'

/** How the phone treats one page of the table. */
export interface PageFlags {
  title?: string
  /** The app opens here. */
  entry?: boolean
  /** Going back from here leaves the app. */
  quit?: boolean
  /** Place in the tab list; the page is created once and reached only by switching tabs. */
  tab?: number
  /** Pulling the page down refreshes it. */
  pull?: boolean
  /** How far from its end the page counts as read, in px; one and a half screens without it. */
  bottom?: number
  scroll?: boolean
  /** The colour behind the page. */
  ground?: string
  /** The phone writes its time and signs in white. */
  dark?: boolean
  /** The phone draws the title bar. */
  platformBar?: boolean
  /** Its user enters something, which is kept when the session ends elsewhere. */
  form?: boolean
  /** Its address holds what only the user who opened it may see. */
  personal?: boolean
}

/** Values as they stand in the address: a page decodes each text once. */
export type Query = Record<string, string>

export type PageLoader = () => Promise<{ default: Component }>

export interface PageHooks {
  load: ((query: Query) => unknown)[]
  show: (() => unknown)[]
  ready: (() => unknown)[]
  hide: (() => unknown)[]
  unload: (() => unknown)[]
  scroll: ((event: { scrollTop: number }) => unknown)[]
  reachBottom: (() => unknown)[]
  pullDownRefresh: (() => unknown)[]
  share: ((event: ShareEvent) => ShareContent)[]
  shareTimeline: (() => TimelineContent)[]
}

export interface ShareEvent {
  from: 'button' | 'menu'
  data?: Record<string, unknown>
}

export interface ShareContent {
  title: string
  path: string
  imageUrl?: string
}

export interface TimelineContent {
  title: string
  query: string
  imageUrl?: string
}

/** The two ends of a page and the page that opened it. */
export interface PageChannel {
  on(event: string, listener: (payload?: unknown) => void): void
  emit(event: string, payload?: unknown): void
}

export interface OpenPage {
  /** Path in the table, without a leading "/". */
  readonly route: string
  readonly query: Query
  readonly title: string
}
