import { failure } from '../failure'

/** One line to the chat service; `onClose` is called once, also when the line never came up. */
export interface ChatLine {
  send(text: string): void
  close(): void
}
export type OpenLine = (url: string, on: { open(): void; text(text: string): void; close(): void }) => ChatLine

const ANSWER_TIMEOUT = 15_000
const CUT = '网络连接已断开，请稍后重试'

interface Waiting {
  resolve(answer: unknown): void
  reject(error: unknown): void
  timer: ReturnType<typeof setTimeout>
}

/** Questions and answers over one line; what the service says unasked goes to `onNews`. */
export function openConnection(openLine: OpenLine, url: string, onNews: (news: unknown) => void, onClose: () => void) {
  const waiting = new Map<number, Waiting>()
  let lastId = 0
  let isOpen = false
  let closed = false
  let opened = () => {}
  let refused: (reason: unknown) => void = () => {}
  const ready = new Promise<void>((resolve, reject) => {
    opened = resolve
    refused = reject
  })
  ready.catch(() => {})

  function end() {
    if (closed) return
    closed = true
    isOpen = false
    clearTimeout(opening)
    refused(failure(CUT))
    for (const { reject, timer } of waiting.values()) {
      clearTimeout(timer)
      reject(failure(CUT))
    }
    waiting.clear()
    onClose()
  }

  function close() {
    line.close()
    end()
  }
  const opening = setTimeout(close, ANSWER_TIMEOUT)

  const line = openLine(url, {
    open() {
      clearTimeout(opening)
      isOpen = true
      opened()
    },
    text(text) {
      const { id, answer, news } = JSON.parse(text) as { id?: number; answer?: unknown; news?: unknown }
      if (id === undefined) return onNews(news)
      const asked = waiting.get(id)
      if (!asked) return
      waiting.delete(id)
      clearTimeout(asked.timer)
      asked.resolve(answer)
    },
    close: end,
  })

  return {
    ready,
    isOpen: () => isOpen,
    close,
    async ask<Answer>(call: string, data: object = {}): Promise<Answer> {
      await ready
      if (closed) throw failure(CUT)
      lastId += 1
      const id = lastId
      return new Promise<unknown>((resolve, reject) => {
        const timer = setTimeout(() => {
          waiting.delete(id)
          reject(failure('服务没有回应，请稍后重试'))
          // A line can look open and lead nowhere, as after a change of network.
          close()
        }, ANSWER_TIMEOUT)
        waiting.set(id, { resolve, reject, timer })
        line.send(JSON.stringify({ id, call, data }))
      }) as Promise<Answer>
    },
  }
}

export type ChatConnection = ReturnType<typeof openConnection>
