interface ImportMetaEnv {
  /** The backend's address without "/api"; "/" for the one that serves the app itself. */
  readonly VITE_BACKEND_URL?: string
  /** Any text, when a backend at another origin allows the header `idempotency-key`. */
  readonly VITE_IDEMPOTENCY_KEY?: string
  /** The chat service's address; at the backend, below "/api/chat", without it. */
  readonly VITE_CHAT_URL?: string
  readonly VITE_WEB_BASE_URL?: string
  readonly VITE_CONTACT_EMAIL?: string
  readonly VITE_COMPANY?: string
  readonly VITE_COMPANY_SHORT?: string
  readonly VITE_SERVICE_QR_CODE?: string
  /** Hosts that the app's web view may show, separated by commas. */
  readonly VITE_TRUSTED_WEB_HOSTS?: string
}
