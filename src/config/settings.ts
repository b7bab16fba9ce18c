import { phone } from '@/phone'

/** The backend's base address, without "/api". In a local run it answers at the app's own address. */
export const backendUrl = () => trimmed(import.meta.env.VITE_BACKEND_URL || phone.origin)

/** Where the chat service answers. */
export const chatUrl = () => trimmed(import.meta.env.VITE_CHAT_URL || `${backendUrl()}/api/chat`)

/** The service's own web site: agreements, documents, share links. */
export const WEB_BASE_URL = trimmed(import.meta.env.VITE_WEB_BASE_URL || 'https://www.pawlyra.example')

/** Who makes the app, as it is written down and as people say it. */
export const COMPANY = import.meta.env.VITE_COMPANY || 'Pawlyra Technology Ltd.'
export const COMPANY_SHORT = import.meta.env.VITE_COMPANY_SHORT || 'Pawlyra 团队'

/** Where people reach the service's staff. */
export const CONTACT_EMAIL = import.meta.env.VITE_CONTACT_EMAIL || 'support@pawlyra.example'
/** The picture of the code that opens the staff's chat; the sample leads to the support page of the web site. */
export const SERVICE_QR_CODE = import.meta.env.VITE_SERVICE_QR_CODE || '/static/images/service-qr.png'

function trimmed(url: string) {
  return url.replace(/\/+$/, '')
}
