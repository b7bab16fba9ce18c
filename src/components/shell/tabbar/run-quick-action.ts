import { navigateTo, switchTab } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { usePetAlbumStore } from '@/stores/pet-album'
import { showAppToast } from '@/utils/device/feedback'
import { navigateWithFallback, normalizeTargetPath, openFeatureItem, openPage, openTrustedWebPage } from '@/utils/page/navigation'
import { mayAct } from '@/utils/page/sign-in'
import { usePageTimers } from '@/utils/page/timers'
import { withQuery } from '@/utils/paths'

import { buildPublishDraft } from './publish-draft'
import type { QuickAction } from './quick-actions'

interface Shortcut {
  /** Another name under which the backend may know it. */
  handler: string
  page: string
  withPet?: boolean
  /** Guests may open it. */
  open?: boolean
  /** Told in place of the common words when the page can't be opened. */
  missing?: string
}

const SHORTCUTS: Record<string, Shortcut> = {
  'record-weight': { handler: 'handleRecordWeight', page: '/pages/weight/record', missing: '暂未开放体重记录入口' },
  'record-diet': { handler: 'handleRecordDiet', page: '/pages/weight/diet', withPet: true, missing: '暂未开放饮食记录入口' },
  'record-reminder': {
    handler: 'handleRecordReminder',
    page: '/pages/weight/reminder-list?action=create',
    missing: '暂未开放提醒功能',
  },
  'record-bill': { handler: 'handleRecordBill', page: '/pages/weight/bill-record', missing: '暂未开放账单记录入口' },
  'record-meal-plan': {
    handler: 'handleCreateMealPlan',
    page: '/pages/weight/meal-plan/create',
    withPet: true,
    missing: '暂未开放餐谱记录入口',
  },
  'open-knowledge': { handler: 'handleOpenPetKnowledge', page: '/pages/blog/index', open: true },
}
const PUBLISHING = ['record-daily', 'handleRecordCommunity']

const tell = (title: string, type: 'info' | 'warning') => void showAppToast({ title, type, icon: 'none' })

/** What happens when the user taps a shortcut of the sheet. */
export function useQuickActionRunner() {
  const auth = useAuthStore()
  const album = usePetAlbumStore()
  const timers = usePageTimers()

  const withSelectedPet = (page: string) => withQuery(page, { petId: auth.selectedPetId })

  const openOrTell = (url: string, missing = '页面暂未开放') => void openPage(url, undefined, () => tell(missing, 'info'))

  /** Hands what the request brings along to the publish page, which opens after so many ms. */
  function openPublishPage(request?: unknown, delay = 0) {
    if (!mayAct()) return
    album.setPublishDraft(buildPublishDraft(request))
    const open = () => navigateWithFallback('navigateTo', '/pages/community/publish')
    if (delay) timers.after(delay, open)
    else open()
  }

  function openAppPage({ action_value, attach_pet_id }: QuickAction) {
    const url = normalizeTargetPath(action_value)
    if (!url) return tell('未配置跳转地址', 'warning')
    openOrTell(attach_pet_id && !url.includes('petId=') ? withSelectedPet(url) : url)
  }

  function openWebPage({ id, title, action_value, webview_auth_enabled }: QuickAction) {
    if (!action_value) return tell('未配置跳转地址', 'warning')
    openTrustedWebPage(action_value, title, { authEnabled: webview_auth_enabled, queryParams: { featureId: id } })
  }

  function runShortcut({ action_type, action_value }: QuickAction) {
    if (PUBLISHING.includes(action_value)) return openPublishPage()
    const shortcut = Object.entries(SHORTCUTS).find(([key, { handler }]) => key === action_value || handler === action_value)?.[1]
    if (!shortcut) return action_type === 'mini' ? tell('暂未支持该跳转方式', 'info') : tell('功能暂未配置', 'warning')
    if (!shortcut.open && !mayAct()) return
    openOrTell(shortcut.withPet ? withSelectedPet(shortcut.page) : shortcut.page, shortcut.missing)
  }

  const openers = new Map([
    ['web', openWebPage],
    ['page', openAppPage],
    ['tab', ({ action_value }: QuickAction) => void openPage(normalizeTargetPath(action_value), [switchTab, navigateTo])],
  ])

  function runQuickAction(action: QuickAction) {
    if (action.is_feature) return void openFeatureItem(action)
    if (action.requires_login && !mayAct()) return
    const open = openers.get(action.action_type) ?? runShortcut
    open(action)
  }

  return { runQuickAction, openPublishPage }
}
