import { navigateTo } from '@/phone'
import { withQuery } from '@/utils/paths'

export function openProduct(id?: number) {
  if (id) void navigateTo(withQuery('/pages/mall/product-detail', { id }))
}
