import { expect, it } from 'vitest'

import { formatAdoptionDistance, normalizeCoordinates, resolvePostDistance } from './distance'

it.each([
  [0, '0m'],
  [999.4, '999m'],
  [999.5, '1000m'],
  [1000, '1.0km'],
  [12345, '12.3km'],
  ['850', '850m'],
  ['abc', ''],
  [null, ''],
  [undefined, ''],
])('words the distance %j as "%s"', (value, text) => expect(formatAdoptionDistance(value)).toBe(text))

it.each([
  [
    { lat: 31.2, lng: 121.5 },
    { latitude: 31.2, longitude: 121.5 },
  ],
  [
    { latitude: null, lat: 31.2, longitude: ' 121.5 ' },
    { latitude: 31.2, longitude: 121.5 },
  ],
  [{ latitude: 31.2 }, null],
  // Nowhere is not 0° north, 0° east.
  [{ latitude: null, longitude: null }, null],
  [{ latitude: ' ', longitude: '' }, null],
  [null, null],
])('reads the place %j', (place, coordinates) => expect(normalizeCoordinates(place)).toEqual(coordinates))

it.each([
  [{ latitude: 0, longitude: 1 }, { latitude: 0, longitude: 0 }, 111_195],
  [{ latitude: 9, longitude: 9 }, { latitude: 9, longitude: 9 }, 0],
  [{ distance: 2500 }, { latitude: 0, longitude: 0 }, 2500],
  [{ latitude: 0, longitude: 1, distance: 7 }, null, 7],
  [{}, { latitude: 0, longitude: 0 }, null],
])('measures from %j to %j', (post, place, metres) => expect(resolvePostDistance(post, place)).toBe(metres))
