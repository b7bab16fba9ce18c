import { failure } from '../failure'
import type { Location } from '../types'

/** Browsers know satellite coordinates only, and ask their user by themselves. */
export function browserLocation(): Location | undefined {
  const { geolocation } = navigator
  if (!geolocation) return undefined
  return {
    position: ({ type }) =>
      new Promise((resolve, reject) => {
        if (type === 'gcj02') return reject(failure('getLocation:fail not support gcj02'))
        geolocation.getCurrentPosition(
          ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
          ({ message }) => reject(failure(`getLocation:fail ${message}`)),
        )
      }),
  }
}
