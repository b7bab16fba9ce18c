import { inject, nextTick, onBeforeUnmount, onMounted, ref, shallowRef, type InjectionKey, type Ref } from 'vue'

export const scrollerKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('scroller')

const easeInOut = (part: number) => (part < 0.5 ? 2 * part * part : 1 - 2 * (1 - part) ** 2)

/** Moves the page itself. */
export function useScrollPage() {
  const scroller = inject(scrollerKey)
  let moving = 0

  function moveTo(top: number, ms: number) {
    const element = scroller?.value
    if (!element) return
    cancelAnimationFrame(moving)
    const from = element.scrollTop
    const started = performance.now()
    const step = (time: number) => {
      const part = ms > 0 ? Math.min(1, (time - started) / ms) : 1
      element.scrollTop = from + (top - from) * easeInOut(Math.max(0, part))
      if (part < 1) moving = requestAnimationFrame(step)
    }
    step(started)
  }

  function toElement(selector: string, ms = 300) {
    const element = scroller?.value
    const target = element?.querySelector(selector)
    if (!element || !target) return
    const { scrollPaddingTop } = getComputedStyle(element)
    const { scrollMarginTop } = getComputedStyle(target)
    const header = (Number.parseFloat(scrollPaddingTop) || 0) + (Number.parseFloat(scrollMarginTop) || 0)
    moveTo(element.scrollTop + target.getBoundingClientRect().top - element.getBoundingClientRect().top - header, ms)
  }

  // A finger on the page has the last word.
  const stop = () => cancelAnimationFrame(moving)
  onMounted(() => scroller?.value?.addEventListener('touchstart', stop, { passive: true }))
  onBeforeUnmount(stop)

  return {
    /** Back to where the page begins. */
    toStart: (ms = 0) => moveTo(0, ms),

    /** To where it ends. */
    toEnd: (ms = 0) => moveTo(scroller?.value?.scrollHeight ?? 0, ms),

    /** How much of it lies below the screen, in px. */
    below(): number {
      const { scrollHeight = 0, scrollTop = 0, clientHeight = 0 } = scroller?.value ?? {}
      return scrollHeight - scrollTop - clientHeight
    },

    /** To the first element that fits the selector, below the page's header. */
    toElement,

    /** To the first row of a form that shows an error; its field takes the focus. */
    async toFirstError() {
      await nextTick()
      toElement('[data-error]')
      const row = scroller?.value?.querySelector<HTMLElement>('[data-error]')
      const field = row?.querySelector<HTMLElement>('input, textarea') ?? row
      field?.focus({ preventScroll: true })
    },
  }
}

/**
 * The page's scroller, and how far below its start an element begins, in px. Measured again when anything in the page
 * changes its size. No scroller means that nothing has a height, as in a test.
 */
export function usePlaceInPage(element: Readonly<Ref<HTMLElement | null>>) {
  const page = inject(scrollerKey)
  const scroller = shallowRef<HTMLElement>()
  const top = ref(0)
  const measured = ref(false)
  let observer: ResizeObserver | undefined

  function measure(): number {
    if (!element.value || !scroller.value) return top.value
    const start = scroller.value.getBoundingClientRect().top - scroller.value.scrollTop
    return Math.max(0, Math.round(element.value.getBoundingClientRect().top - start))
  }

  onMounted(() => {
    measured.value = true
    if (!page?.value?.clientHeight) return
    scroller.value = page.value
    top.value = measure()
    observer = new ResizeObserver(() => {
      const now = measure()
      // What moves in this frame would have to be observed once more in it.
      if (now !== top.value) requestAnimationFrame(() => (top.value = now))
    })
    for (const child of scroller.value.children) observer.observe(child)
    for (let parent = element.value?.parentElement; parent && parent !== scroller.value; parent = parent.parentElement)
      observer.observe(parent)
  })
  onBeforeUnmount(() => observer?.disconnect())

  return { scroller, top, measured }
}

/** Tells when an element has been laid out, and whenever its size has changed since. */
export function onResized(element: Readonly<Ref<HTMLElement | null>>, tell: () => void) {
  const observer = new ResizeObserver(tell)
  onMounted(() => element.value && observer.observe(element.value))
  onBeforeUnmount(() => observer.disconnect())
}
