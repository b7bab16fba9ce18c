import { phone } from '@/phone'

/** The backend's base address, without "/api". In a local run it answers at the app's own address. */
export const backendUrl = () => trimmed(import.meta.env.VITE_BACKEND_URL || phone.origin)

/** The service's own web site: agreements, documents, share links. */
export const WEB_BASE_URL = trimmed(import.meta.env.VITE_WEB_BASE_URL || 'https://www.pawlyra.example')

function trimmed(url: string) {
  return url.replace(/\/+$/, '')
}
