import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { usePagedList } from '@/utils/page/paged-list'
import { fieldsOf } from '@/utils/record'

/** One of the user's own lists, which come whole. `field` names the list in the answer. */
export function useOwnList<Item extends { id: number }>(path: string, field: string, query = () => ({})) {
  const list = usePagedList({
    load: () => apiClient.get<unknown>(path, query(), true),
    items: answer => fieldsOf(answer)[field] as Item[] | undefined,
    hasMore: () => false,
    onFailure(error) {
      log.error(`${path} could not be loaded`, error)
      void showAppToast({ title: '加载失败', type: 'error' })
    },
  })
  return {
    ...list,
    patch: (id: number, changes: Partial<Item>) =>
      list.change(items => items.map(item => (item.id === id ? { ...item, ...changes } : item))),
  }
}
