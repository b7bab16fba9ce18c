import { now } from '@/phone'
import { attempt } from '@/utils/attempt'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { fieldsOf } from '@/utils/record'

import {
  UPDATE_KIND_HOT,
  type UPDATE_KIND_NATIVE,
  type UPDATE_KIND_PENDING_RELOAD,
  type UpdateDecision,
  type UpdatePlatform,
  type UpdateTexts,
} from './decision'
import {
  askUntilAnswered,
  beginUpdatePopupBusy,
  confirmUpdate,
  endUpdatePopupBusy,
  getActiveUpdatePopup,
  type UpdatePromptRequest,
} from './popup'

const UPDATE_PROMPT_INTERVAL_MS = 6 * 3600_000

type PromptKind = typeof UPDATE_KIND_NATIVE | typeof UPDATE_KIND_HOT | typeof UPDATE_KIND_PENDING_RELOAD

export const updatePromptRecordKey = (platform: UpdatePlatform, kind: PromptKind, version: string) =>
  `app-update:lastPrompt:${platform}:${kind}:${version}`

/** The user was asked so lately that only a check of their own may ask again. */
export function askedLately(recordKey: string): boolean {
  const { timestamp } = fieldsOf(readStorage(recordKey))
  return typeof timestamp === 'number' && now() - timestamp < UPDATE_PROMPT_INTERVAL_MS
}

export const recordUpdatePrompt = (recordKey: string) => writeStorage(recordKey, { timestamp: now() })

/** Asks the user for an update; true when they want it now. `manual`: they asked for it themselves. */
export async function promptAppUpdate(
  platform: UpdatePlatform,
  update: UpdateDecision,
  { title, message }: UpdateTexts = {},
  manual = false,
): Promise<boolean> {
  const recordKey = updatePromptRecordKey(platform, update.updateType, update.latestVersion)
  if (!manual && askedLately(recordKey)) return false
  beginUpdatePopupBusy()
  try {
    const confirmed = await ask({
      title: title || '发现新版本',
      message: message || '发现新版本，建议立即更新。',
      releaseNotes: update.releaseNotes.map(note => note.trim()).filter(Boolean),
      allowCancel: !update.forceUpdate,
      confirmText: update.updateType === UPDATE_KIND_HOT ? '立即热更新' : '立即更新',
      cancelText: manual ? '取消' : '稍后',
    })
    if (!update.forceUpdate && !manual) recordUpdatePrompt(recordKey)
    return confirmed
  } finally {
    endUpdatePopupBusy()
  }
}

type Question = Omit<UpdatePromptRequest, 'resolve'>

const ask = (question: Question) =>
  askUntilAnswered(async () => {
    const answer = await new Promise<boolean | undefined>(resolve => {
      const taken = attempt('展示App更新弹窗失败，降级为系统弹窗', () => getActiveUpdatePopup()?.push({ ...question, resolve }))
      if (!taken) resolve(undefined)
    })
    return answer ?? showSystemUpdatePrompt(question)
  })

function showSystemUpdatePrompt({ title, message, releaseNotes, allowCancel, confirmText, cancelText }: Question): Promise<boolean> {
  const notes = releaseNotes.length ? ['', ...releaseNotes.map(note => `• ${note}`)] : []
  return confirmUpdate({ title, content: [message, ...notes].join('\n'), confirmText, cancelText: allowCancel ? cancelText : undefined })
}
