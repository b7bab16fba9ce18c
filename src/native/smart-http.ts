import { failure, phone, type HttpAnswer, type RequestOptions } from '@/phone'

/** Sends a request over the app's own transport, which resolves host names by itself. */
export async function httpdnsRequest(options: RequestOptions): Promise<HttpAnswer> {
  if (!phone.smartHttp) throw failure('httpdnsRequest:fail the transport is not there')
  return phone.smartHttp.request(options)
}
