import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'

import { confirmAdoptionIntention } from './calls'
import type { AdoptionIntention } from './intention'

/** The hand-over without an agreement, which either side can confirm. */
export const useHandOver = (title: string, question: (name: string) => string, follow: () => unknown) =>
  useSubmit(({ id }: AdoptionIntention) => confirmAdoptionIntention(id), {
    ask: ({ post }) => ({ title, content: question(post?.pet_name || '宠物'), confirmText: '确认', cancelText: '再想想' }),
    done: '已完成领养',
    failed: error => errorText(error, '确认失败', ['message']),
    follow,
  })
