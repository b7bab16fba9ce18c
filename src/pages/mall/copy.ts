import { log, phone } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'

export async function copy(text: string | undefined, told: string) {
  if (!text) return
  try {
    await phone.clipboard?.write(text)
    void showAppToast({ title: told, type: 'success', icon: 'success' })
  } catch (error) {
    log.warn('a text could not be copied', error)
  }
}
