import { ask } from '../browser/dialogs'
import { raiseVisibility } from '../browser/lifecycle'
import type { PermissionAnswer, Permissions, PhoneStorage } from '../types'
import type { ModelName } from './models'

const KEY = 'permissions'

type State = 'GRANTED' | 'DENIED' | 'NEVER_ASK_AGAIN'

const wanted: [RegExp, string][] = [
  [/camera/i, '拍摄照片和视频'],
  [/photo|image|storage/i, '访问照片'],
  [/location/i, '获取位置信息'],
  [/notification/i, '发送通知'],
]

const purpose = (names: string[]) => wanted.find(([pattern]) => names.some(name => pattern.test(name)))?.[1] ?? '使用系统功能'

/** Asks as a phone does: once refused it asks again, twice refused it stays silent. */
export function simulatedPermissions(storage: PhoneStorage, model: ModelName): Permissions {
  const states = () => (storage.get(KEY) ?? {}) as Record<string, State>
  const set = (names: string[], state: State) => storage.set(KEY, { ...states(), ...Object.fromEntries(names.map(name => [name, state])) })

  function check(names: string[]): PermissionAnswer {
    const known = states()
    const having = (state: State) => names.filter(name => known[name] === state)
    const final = having('NEVER_ASK_AGAIN')
    return {
      allGranted: having('GRANTED').length === names.length,
      grantedList: having('GRANTED'),
      deniedList: names.filter(name => known[name] !== 'GRANTED'),
      deniedDontAskAgainList: final,
      doNotAskAgain: final.length > 0,
      states: Object.fromEntries(names.map(name => [name, known[name] ?? 'DENIED'])),
    }
  }

  return {
    check,
    async request(names) {
      const before = check(names)
      if (before.allGranted || before.doNotAskAgain) return before
      const allowed = await ask({ title: `要允许“Pawlyra”${purpose(names)}吗？`, choices: [{ text: '不允许' }, { text: '允许' }] })
      if (allowed === 1) set(names, 'GRANTED')
      else set(names, names.some(name => states()[name] === 'DENIED') ? 'NEVER_ASK_AGAIN' : 'DENIED')
      return check(names)
    },
    /** Another app: this one is in the back meanwhile. HarmonyOS is told no names: it opens those of notifications. */
    openSettings(names = model === 'harmony' ? ['__NOTIFICATION__'] : Object.keys(states())) {
      const wish = names.length ? `：${purpose(names)}` : ''
      const choices = names.length ? [{ text: '关闭' }, { text: '开启' }] : [{ text: '返回应用' }]
      raiseVisibility(false)
      void ask({ title: '系统设置', content: `Pawlyra${wish}`, choices }).then(chosen => {
        set(names, chosen === 1 ? 'GRANTED' : 'NEVER_ASK_AGAIN')
        raiseVisibility(true)
      })
    },
  }
}
