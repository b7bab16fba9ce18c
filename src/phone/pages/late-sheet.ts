import { shallowRef, watch, type Component } from 'vue'

import { tellUnfetched, topPage } from './stack'

/**
 * A sheet whose script comes after the page's own. When it can't be fetched the user is told, as of a page; the sheet closes,
 * and its next opening tries again.
 */
export function useLateSheet<Sheet extends Component>(load: () => Promise<{ default: Sheet }>, isOpen: () => boolean, close: () => void) {
  const sheet = shallowRef<Sheet>()
  const fetchSheet = async () => void (sheet.value ??= (await load()).default)
  watch(isOpen, open => {
    if (!open) return
    fetchSheet().catch((error: unknown) => {
      close()
      tellUnfetched(error)
    })
  })
  return {
    sheet,
    /** Ahead of its first opening, which tells of what fails now. */
    preload: () => void fetchSheet().catch(() => {}),
  }
}

/** What opens over a page has to come first: nothing once the user has gone on from the page that asked for it. */
export async function whileOnTop<Needed>(needed: Promise<Needed>): Promise<Needed | undefined> {
  const page = topPage()
  const come = await needed
  return topPage() === page ? come : undefined
}

/** A script that comes with its first use, under the same rule; when it can't be fetched the user is told, as of a page. */
export const lateScript = <Script>(load: () => Promise<Script>) => whileOnTop(load().catch((error: unknown) => void tellUnfetched(error)))
