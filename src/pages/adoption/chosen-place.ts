import { navigateTo } from '@/phone'
import type { AddressListItem } from '@/utils/address/book'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { fieldsOf, isRecord } from '@/utils/record'
import { trimmed } from '@/utils/text'

/** What the address book hands back, as far as these pages read it: who lives there is not their business. */
export type ChosenAddress = Partial<Pick<AddressListItem, 'province' | 'city' | 'district' | 'poi_name' | 'latitude' | 'longitude'>>

/** The place from which the square measures distances: one for the whole app. */
const KEY = 'adoptionSquareAddress'

export function readChosenPlace(): ChosenAddress | undefined {
  const place = readStorage(KEY)
  return isRecord(place) && Object.keys(place).length ? place : undefined
}

export function keepChosenPlace({ province, city, district, latitude, longitude }: ChosenAddress): ChosenAddress {
  const place = { province, city, district, latitude, longitude }
  writeStorage(KEY, place)
  return place
}

/** Lets the user pick one of their addresses. */
export const pickAddress = (picked: (address: ChosenAddress) => void) =>
  void navigateTo('/pages/address/index?mode=select', {
    selectAddress(address: unknown) {
      if (Object.keys(fieldsOf(address)).length) picked(fieldsOf(address))
    },
  })

/** "上海市徐汇区": province and city can have the same name. */
export const regionName = ({ province, city, district }: ChosenAddress) => [...new Set([province, city, district].map(trimmed))].join('')
