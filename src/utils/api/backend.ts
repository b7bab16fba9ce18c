import { backendUrl } from '@/config/settings'
import { httpdnsRequest } from '@/native/smart-http'
import { phone, type HttpAnswer, type HttpMethod, type RequestOptions } from '@/phone'
import { buildClientHeaders, shouldUseSmartHttp } from '@/utils/device/platform'
import { fieldsOf, isRecord, withoutNulls } from '@/utils/record'

/** Every answer of the backend. */
export interface ApiEnvelope {
  status?: string
  success?: boolean
  data?: unknown
  code?: string
  message?: string
}

export interface BackendAnswer {
  statusCode: number
  body: ApiEnvelope
  succeeded: boolean
}

type Transport = (options: RequestOptions) => Promise<HttpAnswer>

/** A browser resolves names by itself and has no transport of its own for it. */
const byAddress: Transport = options =>
  phone.smartHttp && shouldUseSmartHttp(options.url) ? httpdnsRequest(options) : phone.request(options)

/** Sends one JSON request and reads the envelope. A transport failure rejects with the transport's own record. */
export async function sendToBackend(
  method: HttpMethod,
  path: string,
  data: object,
  header: Record<string, string> = {},
  send = byAddress,
): Promise<BackendAnswer> {
  return readAnswer(
    await send({
      url: `${backendUrl()}/api${path}`,
      method,
      data,
      header: buildClientHeaders({ 'Content-Type': 'application/json', ...header }),
      timeout: 60_000,
    }),
  )
}

function readAnswer({ statusCode, data }: HttpAnswer): BackendAnswer {
  const read = typeof data === 'string' ? parsed(data.trim()) : data
  const body: ApiEnvelope = fieldsOf(withoutNulls(read))
  const isGood = statusCode === 200 || statusCode === 201
  // Half an answer, or the page of a hotel's network or a proxy: as after a gateway's failure, nobody knows what became of the
  // request.
  if (!isRecord(read) && (isGood || statusCode >= 500)) return { statusCode: 502, body, succeeded: false }
  return { statusCode, body, succeeded: isGood && (body.status === 'success' || body.success === true) }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

export interface RequestError extends Error {
  code: string
  statusCode: number
  data?: unknown
  /** The user has been told already. */
  handled?: true
}

export function createRequestError(
  message?: string,
  { code, statusCode = 500, data, handled = false }: { code?: string; statusCode?: number; data?: unknown; handled?: boolean } = {},
): RequestError {
  return Object.assign(new Error(message || '请求失败'), {
    code: code || 'REQUEST_FAILED',
    statusCode,
    data,
    ...(handled && { handled: true as const }),
  })
}
