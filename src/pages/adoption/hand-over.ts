import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'

import { confirmAdoptionIntention } from './calls'
import type { AdoptionIntention } from './intention'
import type { useOwnList } from './own-list'

type IntentionList = Pick<ReturnType<typeof useOwnList<AdoptionIntention>>, 'patch' | 'refresh'>

/** The hand-over without an agreement, which either side can confirm. */
export const useHandOver = (title: string, question: (name: string) => string, list: IntentionList) =>
  useSubmit(({ id }: AdoptionIntention) => confirmAdoptionIntention(id), {
    ask: ({ post }) => ({ title, content: question(post?.pet_name || '宠物'), confirmText: '确认', cancelText: '再想想' }),
    done: '已完成领养',
    failed: error => errorText(error, '确认失败', ['message']),
    refused: () => list.refresh(),
    follow(_, { id, post }) {
      if (post) list.patch(id, { post: { ...post, status: 'adopted', adopted_intention_id: id } })
      void list.refresh()
    },
  })
