import { watch } from 'vue'

import { livingPages, phone, renewPages, type OpenPage } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import { isSignInPage } from './sign-in'

/** Whose each page is: the user's who opened it, or the first one's who signed in over it. */
const owners = new WeakMap<OpenPage, string>()

/** From now on every open page belongs to somebody as soon as somebody is signed in; the photos that were picked too. */
export function followOwners() {
  let last = useAuthStore().userId
  watch(
    () => [useAuthStore().userId, livingPages()] as const,
    ([id, pages]) => {
      if (!id) return
      for (const page of pages) if (!owners.has(page)) owners.set(page, id)
      if (last && id !== last) phone.images.forget()
      last = id
    },
    { flush: 'sync' },
  )
}

/** After a sign-in: what others have opened, with all that they wrote and saw on it, begins anew. */
export const renewPagesOfOthers = () =>
  renewPages(page => owners.get(page) !== useAuthStore().userId && !isSignInPage(page.route)).catch(() => {})
