import { log, phone } from '@/phone'
import { showAppToast } from './feedback'

/** Tells it only where it worked. */
export async function copy(text: string | undefined, told: string) {
  if (!text) return
  try {
    if (!phone.clipboard) throw new Error('the phone has no clipboard')
    await phone.clipboard.write(text)
    void showAppToast({ title: told, type: 'success', icon: 'success' })
  } catch (error) {
    log.warn('a text could not be copied', error)
  }
}
