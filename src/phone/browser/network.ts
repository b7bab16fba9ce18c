import type { OpenLine } from '../chat/connection'
import { failure, words } from '../failure'
import type { HttpAnswer, Phone, RequestOptions, UploadOptions } from '../types'
import { keepFile, openFile } from './files'

const TIMEOUT = 60_000

/** What carries bytes; a test puts the local backend in its place. */
export interface Wire {
  fetch(url: string, init?: RequestInit): Promise<Response>
  /** Sends a form and tells how much of it has gone out. */
  post(url: string, form: FormData, header: Record<string, string>, onProgress?: (percent: number) => void): Promise<HttpAnswer<string>>
  /** A line that stays open and carries texts both ways. */
  connect: OpenLine
}

export const browserWire: Wire = {
  async fetch(url, init) {
    // Sending costs a slow phone time, and a page that a tap opens shows first. An app that is being left has no later.
    if (!document.hidden) await new Promise(resolve => setTimeout(resolve))
    return fetch(url, init)
  },
  post: (url, form, header, onProgress) =>
    new Promise((resolve, reject) => {
      const sending = new XMLHttpRequest()
      sending.open('POST', url)
      sending.timeout = TIMEOUT
      for (const [name, value] of Object.entries(header)) sending.setRequestHeader(name, value)
      sending.upload.onprogress = ({ loaded, total }) => total && onProgress?.(Math.round((loaded / total) * 100))
      sending.onload = () => resolve({ statusCode: sending.status, data: sending.responseText })
      sending.onerror = () => reject(new Error('the connection failed'))
      sending.ontimeout = () => reject(new Error('timeout'))
      sending.send(form)
    }),
  connect(url, on) {
    const socket = new WebSocket(new URL(url, location.href).href.replace(/^http/, 'ws'))
    socket.onopen = on.open
    socket.onmessage = ({ data }) => on.text(String(data))
    socket.onclose = on.close
    return { send: text => socket.send(text), close: () => socket.close() }
  },
}

export function browserNetwork(wire: Wire): Pick<Phone, 'request' | 'upload' | 'download' | 'readFile' | 'network'> {
  async function request({ url, method = 'GET', data, header = {}, timeout = TIMEOUT }: RequestOptions) {
    const address = method === 'GET' && data ? withValues(url, data) : url
    const body = method === 'GET' || data === undefined ? undefined : JSON.stringify(data)
    try {
      const answer = await wire.fetch(address, { method, headers: header, body, signal: AbortSignal.timeout(timeout), credentials: 'omit' })
      return { statusCode: answer.status, data: parsed(await answer.text()) }
    } catch (error) {
      throw failure(`request:fail ${words(error)}`)
    }
  }

  async function upload({ url, filePath, name, formData = {}, header = {}, onProgress }: UploadOptions) {
    try {
      const form = new FormData()
      for (const [field, value] of Object.entries(formData)) form.append(field, value)
      form.append(name, await openFile(filePath), filePath.slice(filePath.lastIndexOf('/') + 1))
      return await wire.post(url, form, header, onProgress)
    } catch (error) {
      throw failure(`uploadFile:fail ${words(error)}`)
    }
  }

  async function download({ url }: { url: string }) {
    try {
      const answer = await wire.fetch(url, { signal: AbortSignal.timeout(TIMEOUT), credentials: 'omit' })
      return { statusCode: answer.status, tempFilePath: answer.ok ? keepFile(await answer.blob()) : '' }
    } catch (error) {
      throw failure(`downloadFile:fail ${words(error)}`)
    }
  }

  const connection = (navigator as { connection?: { effectiveType?: string } }).connection
  const type = () => (navigator.onLine ? (connection?.effectiveType ?? 'wifi') : 'none')
  return {
    request,
    upload,
    download,
    readFile: async path => (await openFile(path)).arrayBuffer(),
    network: {
      type: async () => type(),
      onChange(listener) {
        const changed = () => listener(type())
        for (const event of ['online', 'offline']) addEventListener(event, changed)
        return () => ['online', 'offline'].forEach(event => removeEventListener(event, changed))
      },
    },
  }
}

/** Whatever is answered will do: the page itself is read by its view. */
export async function reach(wire: Wire, url: string) {
  await wire.fetch(url, { method: 'HEAD', mode: 'no-cors', credentials: 'omit', signal: AbortSignal.timeout(TIMEOUT) })
}

/** The body as the record that it spells, else as its text. */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function withValues(url: string, data: object): string {
  const values = new URLSearchParams()
  for (const [key, value] of Object.entries(data)) if (value !== undefined) values.append(key, String(value ?? ''))
  const query = values.toString()
  return query ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url
}
