import { computed, inject, onScopeDispose, type ComputedRef, type InjectionKey, type Ref } from 'vue'

import type { PageRecord } from './stack'
import type { PageChannel, PageHooks } from './types'

export const pageKey: InjectionKey<PageRecord> = Symbol('page')
/** The box around the page's scroller, where its layers stand. */
export const frameKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('frame')

/** The page that a component stands in. */
export function usePage(): PageRecord {
  const page = inject(pageKey)
  if (!page) throw new Error('a page hook was used outside a page')
  return page
}

/** Something on the page says that it loads: no overlay needs to say so too. */
export function useLoadingSign(shows: () => boolean = () => true) {
  const signs = inject(pageKey, undefined)?.loadingSigns
  signs?.add(shows)
  onScopeDispose(() => signs?.delete(shows))
}

/** Called in the setup of a page, or of a component in it; a component's hook ends with it. */
function hook<Name extends keyof PageHooks>(name: Name) {
  return (run: PageHooks[Name][number]) => {
    const hooks = usePage().hooks[name] as PageHooks[Name][number][]
    hooks.push(run)
    onScopeDispose(() => {
      const index = hooks.indexOf(run)
      if (index >= 0) hooks.splice(index, 1)
    })
  }
}

export const onLoad = hook('load')
export const onShow = hook('show')
export const onReady = hook('ready')
export const onHide = hook('hide')
export const onUnload = hook('unload')
export const onPageScroll = hook('scroll')
export const onReachBottom = hook('reachBottom')
/** The spinner stays until what the hook answers has settled. */
export const onPullDownRefresh = hook('pullDownRefresh')
/** What a mini-program's page hands to a chat, or to the user's timeline. */
export const onSharePage = hook('share')
export const onShareTimeline = hook('shareTimeline')

/** The channel to the page that opened this one, if it listens. */
export const openerChannel = (): PageChannel | undefined => usePage().openerChannel

/** True while the page is the one that the user sees. */
export function usePageShown(): ComputedRef<boolean> {
  const page = usePage()
  return computed(() => page.shown)
}
