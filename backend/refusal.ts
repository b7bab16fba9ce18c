/** An answer that tells the app what was wrong: its message is shown to people, its code is read by the app. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly data: unknown = null,
  ) {
    super(message)
  }
}

export const refuse = (status: number, code: string, message: string, data?: unknown): never => {
  throw new Refusal(status, code, message, data)
}

export const notFound = (message = '内容不存在或已被删除') => refuse(404, 'NOT_FOUND', message)
