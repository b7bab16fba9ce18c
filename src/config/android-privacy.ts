import type { PrivacyPrompt, PrivacyQuestion } from '@/phone'

import { WEB_BASE_URL } from './settings'

const agreement = { text: '《服务协议》', href: `${WEB_BASE_URL}/pet-user.html` }
const policy = { text: '《隐私政策》', href: `${WEB_BASE_URL}/pet-privacy.html` }

const first: PrivacyQuestion = {
  title: '服务协议和隐私政策',
  message: [
    ['为提供正常服务，我们将在遵循最小必要原则的前提下处理设备标识、操作日志等信息，用于保障功能与提升性能。'],
    ['你可阅读', agreement, '和', policy, '了解详细信息。若你同意，请点击“同意”。'],
  ],
  note: '可能处理的信息示例：设备标识（如设备ID、系统版本）、应用使用事件（如启动/崩溃日志）。我们不会用于与提供服务无关的目的。',
  accept: '同意',
  refuse: '不同意',
}

const second: PrivacyQuestion = {
  title: '确认提示',
  message: [['使用本应用需要你同意', agreement, '和', policy, '。'], ['若不同意，将无法进入应用。']],
  accept: '同意并继续',
  refuse: '退出应用',
}

/** What an Android phone asks before the app opens for the first time. A new version asks again. */
export const androidPrivacy: PrivacyPrompt = { version: '1', questions: [first, second] }
