import { digitsOf } from '@/utils/text'

/** An entry of the address book as the backend sends it. */
export interface Address {
  id: number
  name?: string
  /** 11 digits. */
  phone?: string
  province?: string
  city?: string
  district?: string
  /** The compound, building or other place. */
  poi_name?: string
  longitude?: number | string
  latitude?: number | string
  /** Building, unit, room. */
  detail?: string
  /** 1 for the user's default address. */
  is_default?: number
}

/** An address as the address book shows it, and hands it to the page that asked for one. */
export interface AddressListItem extends Required<Omit<Address, 'longitude' | 'latitude' | 'is_default'>> {
  longitude?: number | string
  latitude?: number | string
  /** The same as `detail`. */
  address: string
  isDefault: boolean
}

export const mapAddressItem = (address: Address): AddressListItem => ({
  id: address.id,
  name: address.name ?? '',
  phone: address.phone ?? '',
  province: address.province ?? '',
  city: address.city ?? '',
  district: address.district ?? '',
  poi_name: address.poi_name ?? '',
  longitude: address.longitude,
  latitude: address.latitude,
  address: address.detail ?? '',
  detail: address.detail ?? '',
  isDefault: address.is_default === 1,
})

/** "138 0000 0001", also while it is being typed. */
export const groupPhone = (digits: string) => digits.replace(/^(\d{3})(\d{1,4})(\d{0,4}).*$/, '$1 $2 $3').trim()

/** A number of another length stays as it is stored. */
export const formatPhone = (phone = '') => (digitsOf(phone).length === 11 ? groupPhone(digitsOf(phone)) : phone)

export const formatAddressPrimary = ({ province, city, district, poi_name }: Partial<Address>) =>
  [city, district, poi_name].filter(Boolean).join(' ') || province || '未选择地点'
