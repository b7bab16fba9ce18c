import { log, phone } from '@/phone'

import { showAppToast } from './feedback'

export async function writeClipboard(text: string) {
  if (!phone.clipboard) throw new Error('the phone has no clipboard')
  await phone.clipboard.write(text)
}

/** Tells of a failure only where there are words for it. */
export async function copy(text: string | undefined, told: string, failed = '') {
  if (!text) return
  try {
    await writeClipboard(text)
    void showAppToast({ title: told, type: 'success', icon: 'success' })
  } catch (error) {
    log.warn('a text could not be copied', error)
    if (failed) void showAppToast({ title: failed, type: 'error' })
  }
}
