import type { Address } from '@/utils/address/book'

export const fullAddress = ({ province, city, district, poi_name, detail }: Partial<Address>) =>
  [province, city, district, poi_name, detail].join('')
