import { pageTable } from '@/config/pages'
import { navigateBack, openPages, redirectTo, switchTab } from '@/phone'

const HOME = '/pages/index/index'

/** Back to the page below; when none lies below, to the fallback, or home where that can't be opened. */
export async function goBack(fallback = HOME) {
  if (openPages().length > 1) return navigateBack()
  const isTab = pageTable[fallback.slice(1)]?.tab !== undefined
  return (isTab ? switchTab : redirectTo)(fallback).catch(() => switchTab(HOME))
}
