import type { PoiItem } from '@/utils/address/places'
import type { Address } from '@/utils/address/book'
import { digitsOf } from '@/utils/text'

interface AddressForm {
  name: string
  /** Digits only. */
  phone: string
  longitude?: number | string
  latitude?: number | string
  province: string
  city: string
  district: string
  poi_name: string
  address_detail: string
  isDefault: boolean
}

export const formFrom = (address: Partial<Address> = {}): AddressForm => ({
  name: address.name ?? '',
  phone: digitsOf(address.phone),
  longitude: address.longitude,
  latitude: address.latitude,
  province: address.province ?? '',
  city: address.city ?? '',
  district: address.district ?? '',
  poi_name: address.poi_name ?? '',
  address_detail: address.detail ?? '',
  isDefault: address.is_default === 1,
})

export const withPlace = (form: AddressForm, place: PoiItem): AddressForm => ({
  ...form,
  longitude: place.longitude,
  latitude: place.latitude,
  province: place.province,
  city: place.city,
  district: place.district,
  poi_name: place.name || place.address,
})

const isBlank = (value: unknown) => value === undefined || value === ''

export type AddressField = 'name' | 'phone' | 'place' | 'detail'

/** The first thing that is missing or wrong. */
export function addressFormError(form: AddressForm): { field: AddressField; text: string } | undefined {
  if (!form.name.trim()) return { field: 'name', text: '请输入收件人姓名' }
  if (!/^1\d{10}$/.test(form.phone)) return { field: 'phone', text: '请输入正确的手机号码' }
  if (isBlank(form.longitude) || isBlank(form.latitude) || !form.poi_name.trim()) return { field: 'place', text: '请选择所在地区' }
  return form.address_detail.trim() ? undefined : { field: 'detail', text: '请输入详细地址' }
}

export const saveRequest = (form: AddressForm) => ({
  name: form.name.trim(),
  phone: form.phone,
  latitude: form.latitude,
  longitude: form.longitude,
  poi_name: form.poi_name.trim(),
  address_detail: form.address_detail.trim(),
  is_default: form.isDefault ? 1 : 0,
})
