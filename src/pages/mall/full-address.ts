import type { Address } from '@/utils/address/book'

/** In one line. A city like 上海市 is its own province and stands there once. */
export const fullAddress = ({ province, city, district, poi_name, detail }: Partial<Address> = {}) =>
  [...new Set([province, city]), district, poi_name, detail].join('')
