import { ask } from '../browser/dialogs'
import { failure } from '../failure'
import type { Location, Position } from '../types'

const HERE: Position = { latitude: 31.2146, longitude: 121.435, address: { poiName: '华山绿地', district: '长宁区', city: '上海市' } }
const SLOW = 6000

/**
 * The phone lies in a park. Its address can turn the positioning off or make it slow: `?position=off`. With `asks` the
 * user is asked at the first request, as in a mini-program; an installed app has asked before.
 */
export function simulatedLocation({ asks = false } = {}): Location {
  const state = new URLSearchParams(location.search).get('position')
  let allowed = !asks

  return {
    async position() {
      allowed ||= (await ask({ title: '要允许“Pawlyra”获取位置信息吗？', choices: [{ text: '不允许' }, { text: '允许' }] })) === 1
      if (!allowed) throw failure('getLocation:fail auth deny')
      if (state === 'slow') await new Promise(resolve => setTimeout(resolve, SLOW))
      if (state === 'off') throw failure('getLocation:fail the location service is off')
      return HERE
    },
    enabled: () => state !== 'off',
  }
}
