import { computed, ref } from 'vue'

import { useAuthStore } from '@/stores/auth'
import { fieldsOf } from '@/utils/record'
import { trimmed } from '@/utils/text'

import { pickAddress, regionName, type ChosenAddress } from './chosen-place'
import { normalizeCoordinates, toDegrees } from './distance'
import type { AdoptionPlace } from './post'

/** A rough place that the user picked, since the network didn't tell one. */
export type ManualLocation = Record<'country' | 'province' | 'city' | 'district' | 'location_name' | 'address_detail', string> & {
  latitude: number | null
  longitude: number | null
}

export const manualLocationFrom = (place: AdoptionPlace): ManualLocation => ({
  country: place.country ?? '',
  province: place.province ?? '',
  city: place.city ?? '',
  district: place.district ?? '',
  location_name: place.location_name ?? '',
  address_detail: place.address_detail ?? '',
  latitude: toDegrees(place.latitude ?? null),
  longitude: toDegrees(place.longitude ?? null),
})

/** Strangers read this: the door number stays in the address book. */
export function locationOfAddress(address: ChosenAddress): ManualLocation {
  const region = regionName(address)
  const poi = trimmed(address.poi_name)
  return manualLocationFrom({ ...address, location_name: poi || region, address_detail: `${region} ${poi}`.trim() })
}

export function isManualLocationComplete(place: ManualLocation): boolean {
  const { country, province, city, location_name, address_detail } = place
  return normalizeCoordinates(place) !== null && [country, province, city, location_name, address_detail].some(trimmed)
}

/** Whether the network already told where the user is: then nobody asks. */
export function isPlaceKnown(ipLocation: unknown): boolean {
  const place = fieldsOf(ipLocation)
  const names = ['country_name', 'country', 'region_name', 'province', 'city_name', 'city', 'label', 'location_name']
  return normalizeCoordinates(place) !== null && names.some(name => trimmed(place[name]))
}

/** Where the user is, for a form that must say it. */
export function usePlaceField() {
  const auth = useAuthStore()
  const place = ref(manualLocationFrom({}))
  const isAsked = computed(() => !isPlaceKnown(auth.userInfo?.ip_location))
  return {
    place,
    missing: computed(() => isAsked.value && !isManualLocationComplete(place.value)),
    choose: () => pickAddress(address => (place.value = locationOfAddress(address))),
    /** Nothing where the backend knows the place itself. */
    payload: (): Partial<ManualLocation> => (isAsked.value ? place.value : {}),
  }
}
