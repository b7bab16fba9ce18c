import { log, now, phone } from '@/phone'
import { fieldsOf } from '@/utils/record'

export const PRIVACY_CONSENT_KEY = 'pet_app_privacy_consent_v1'

export function hasPrivacyConsent(): boolean {
  try {
    return fieldsOf(phone.storage.get(PRIVACY_CONSENT_KEY)).accepted === true
  } catch (error) {
    log.warn('读取隐私同意状态失败', error)
    return false
  }
}

export function savePrivacyConsent(more: { from?: string } = {}) {
  try {
    phone.storage.set(PRIVACY_CONSENT_KEY, { accepted: true, timestamp: now(), ...more })
  } catch (error) {
    log.warn('写入隐私同意状态失败', error)
  }
}
