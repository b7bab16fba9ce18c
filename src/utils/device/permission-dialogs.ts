import { openSystemPermissionPage } from '@/native/permissions'
import { log } from '@/phone'

import { showAppModal, type ModalOptions } from './feedback'

/** Whether the user said yes; undefined when the question itself failed. */
export async function askUser(options: ModalOptions): Promise<boolean | undefined> {
  try {
    return (await showAppModal(options)).confirm
  } catch (error) {
    log.warn('showModal failed', error)
    return undefined
  }
}

/** Leads to the app's page in the system settings, if the user wants to. What they change there isn't known here. */
export async function offerSystemSettings(content: string, permissions: string[]) {
  const confirmed = await askUser({ title: '权限受限', content, confirmText: '去设置' })
  return { prompted: confirmed !== undefined, opened: confirmed === true && openSettings(permissions) }
}

/** The app's page in the system settings; false when it can't be opened. */
export function openSettings(permissions?: string[]): boolean {
  try {
    openSystemPermissionPage(permissions)
    return true
  } catch (error) {
    log.warn('openSystemPermissionPage failed', error)
    return false
  }
}
