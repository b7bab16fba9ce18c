import { expect, it } from 'vitest'

import { isManualLocationComplete, isPlaceKnown, locationOfAddress } from './place'

const address = { province: '上海市', city: '上海市', district: '徐汇区', latitude: '31.2', longitude: 121.4 }

it('hands over the region and the name of a place, never the door number', () => {
  const withDoor = { ...address, poi_name: '永嘉苑', address: '3幢502', detail: '3幢502', name: '艾米', phone: '13800000001' }
  expect(locationOfAddress(withDoor)).toEqual({
    country: '',
    province: '上海市',
    city: '上海市',
    district: '徐汇区',
    location_name: '永嘉苑',
    address_detail: '上海市徐汇区 永嘉苑',
    latitude: 31.2,
    longitude: 121.4,
  })
})

it.each([
  { what: 'an address', place: address, complete: true },
  { what: 'missing coordinates', place: { ...address, latitude: undefined }, complete: false },
  { what: 'blank coordinates', place: { ...address, latitude: ' ', longitude: '' }, complete: false },
])('takes $what as complete: $complete', ({ place, complete }) => expect(isManualLocationComplete(locationOfAddress(place))).toBe(complete))

it.each([
  [{ latitude: 31, longitude: 121, city_name: '上海' }, true],
  [{ lat: 31, lng: 121, label: '上海' }, true],
  [{ latitude: 31, longitude: 121 }, false],
  [{ city_name: '上海' }, false],
  ['上海', false],
  [undefined, false],
])('knows the place from %j: %s', (ipLocation, known) => expect(isPlaceKnown(ipLocation)).toBe(known))
