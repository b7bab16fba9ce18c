import { ref } from 'vue'

import { log, now, onPullDownRefresh, usePage } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { openAgreementSignPage } from '@/utils/page/navigation'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

import { agreementAction, instanceOf, openAgreement } from '../agreement-step'
import { useHandOver } from '../hand-over'
import type { AdoptionIntention } from '../intention'
import { useOwnList } from '../own-list'

export type InboxFilter = '' | 'pending' | 'accepted' | 'rejected'

/** The applications for all animals that the user gives away. */
export function useInbox() {
  const page = usePage()
  const filter = ref<InboxFilter>('')
  const list = useOwnList<AdoptionIntention>('/adoption/intentions/inbox', 'intentions', () =>
    filter.value ? { status: filter.value } : {},
  )
  const expandedId = ref<number>()

  requireSignIn(list.refresh)
  onPullDownRefresh(list.refresh)

  const { run: update, isBusy: isUpdating } = useSubmit(
    ({ id }: AdoptionIntention, status: 'accepted' | 'rejected') =>
      apiClient.put(apiPath`/adoption/intentions/${id}/status`, { status }, true),
    {
      done: (_, __, status) => (status === 'accepted' ? '已接受' : '已拒绝'),
      failed: '操作失败',
      refused: () => list.refresh(),
      follow(_, { id }, status) {
        list.patch(id, { status })
        // Under a filter the list would lose this one, and the next would come under the finger.
        if (!filter.value) void list.refresh()
      },
    },
  )

  const { run: startAgreement, isBusy: isStarting } = useSubmit(
    ({ id }: AdoptionIntention) =>
      apiClient.post<{ instance?: { id?: number } } | undefined>(apiPath`/adoption/intentions/${id}/agreement/start`, {}, true),
    {
      logged: 'an agreement could not be started',
      refused: () => list.refresh(),
      follow(answer) {
        if (answer?.instance?.id && page.shown) openAgreementSignPage({ instanceId: answer.instance.id })
        void list.refresh()
      },
    },
  )

  const { run: confirm, isBusy: isConfirming } = useHandOver(
    '确认领养成交',
    name => `确认将${name}交由TA领养？确认后帖子将标记为已领养，其它申请将关闭。`,
    list,
  )

  async function markRead({ id, read_at }: AdoptionIntention) {
    if (read_at) return
    try {
      await apiClient.put(apiPath`/adoption/intentions/${id}/read`, {}, false, { silentError: true })
      list.patch(id, { read_at: new Date(now()).toISOString() })
    } catch (error) {
      log.warn('an application could not be marked as read', error)
    }
  }

  return {
    filter,
    intentions: list.items,
    state: list.state,
    expandedId,
    isStarting,
    /** One action at a time: each decides what can be done next. */
    isBusy: (intention: AdoptionIntention) => [isUpdating, isStarting, isConfirming].some(runs => runs(intention)),
    accept: (intention: AdoptionIntention) => update(intention, 'accepted'),
    reject: (intention: AdoptionIntention) => update(intention, 'rejected'),
    confirm,
    reload: list.reload,

    setFilter(value: InboxFilter) {
      filter.value = value
      void list.reload({ clear: true })
    },

    toggle(intention: AdoptionIntention) {
      const opens = expandedId.value !== intention.id
      expandedId.value = opens ? intention.id : undefined
      if (opens) void markRead(intention)
    },

    runAgreement(intention: AdoptionIntention) {
      if (instanceOf(intention)) openAgreement(intention)
      else if (agreementAction(intention, 'giver').enabled) void startAgreement(intention)
    },
  }
}
