import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { h, ref } from 'vue'

import type { CommentCountChange, CommentItem, CommentSectionHost } from '@/utils/community/comments'

import { showPage } from '../../../test/show-page'
import CommentSection from './CommentSection.vue'

const comment = (id: number, fields: Partial<CommentItem> = {}): CommentItem => ({
  id,
  content: `第 ${id} 条`,
  author: { id, nickname: `读者${id}` },
  ...fields,
})

beforeEach(() => void setActivePinia(createPinia()))

it('loads a food brand’s comments page by page, with stars and a total of its own', async () => {
  const totals: number[] = []
  const brand = ref(1)
  const host: CommentSectionHost = {
    // The new comment has moved the second one to the next page.
    loadComments: async ({ page }) => ({
      comments: page === 1 ? [comment(1, { rating: 3.6 }), comment(2)] : [comment(2), comment(3)],
      pagination: { page, pages: brand.value === 1 ? 2 : 1, total: 3 },
    }),
    createComment: async ({ content }) => comment(9, { content, audit_status: 'approved' }),
  }
  const page = await showPage({
    setup: () => () =>
      h(CommentSection, {
        ...host,
        variant: 'food-brand',
        targetId: brand.value,
        onCountChange: ({ total }: CommentCountChange) => totals.push(total),
      }),
  })
  const rows = () =>
    [...document.querySelectorAll('.page:not([inert]) article.comment')].map(row => row.textContent?.match(/第 \d 条|好吃/)?.[0])

  expect([page.text()?.includes('全部评论 (3)'), page.find('.comment__rating')?.textContent]).toEqual([true, '3.6'])
  const field = page.find('textarea') as HTMLTextAreaElement
  field.value = '好吃'
  field.dispatchEvent(new Event('input', { bubbles: true }))
  await page.wait()
  await page.tap('发送')
  await page.tap('查看更多评论')
  expect(rows()).toEqual(['好吃', '第 1 条', '第 2 条', '第 3 条'])
  expect(totals).toEqual([3, 4, 3])
  expect(page.text()).not.toContain('查看更多评论')

  brand.value = 2
  await page.wait()
  expect(rows()).toEqual(['第 1 条', '第 2 条'])
})
