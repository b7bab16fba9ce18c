import { pageTable } from '@/config/pages'
import { navigateBack, openPages, redirectTo, switchTab } from '@/phone'

/** Back to the page below; when none lies below, to the fallback. */
export function goBack(fallback = '/pages/index/index') {
  if (openPages().length > 1) return navigateBack()
  return pageTable[fallback.slice(1)]?.tab === undefined ? redirectTo(fallback) : switchTab(fallback)
}
