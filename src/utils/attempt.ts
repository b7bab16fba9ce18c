import { log } from '@/phone'

/** For a step that the app can do without: its failure is logged in these words and answers nothing. */
export function attempt<Result>(failed: string, step: () => Result): Result | undefined {
  try {
    return step()
  } catch (error) {
    log.warn(failed, error)
    return undefined
  }
}
