import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { defineComponent, h } from 'vue'

import AppFeedbackHost from '@/components/shell/AppFeedbackHost.vue'
import { createRequestError } from '@/utils/api/backend'

import { showPage } from '../../../test/show-page'
import { usePostFeed } from './post-feed'

type Options = Parameters<typeof usePostFeed>[0]

beforeEach(() => void setActivePinia(createPinia()))

/** A page with nothing but a feed. */
async function showFeed(options: Options) {
  let feed!: ReturnType<typeof usePostFeed>
  const page = defineComponent(() => {
    feed = usePostFeed(options)
    return () => h(AppFeedbackHost)
  })
  return { ...(await showPage(page)), feed }
}

const told = createRequestError('太忙了', { handled: true })
const refused = createRequestError('话题已关闭')

it.each<[string, Partial<Options>, Error, string]>([
  ['its own words', {}, refused, '加载失败，请稍后重试'],
  ['nothing after the client did', {}, told, ''],
  ['also after the client did', { quietWhenTold: false }, told, '加载失败，请稍后重试'],
  ['what the backend said', { firstFailure: { text: '话题加载失败', ownWords: true } }, refused, '话题已关闭'],
])('tells %s when the first page fails', async (_, options, error, toast) => {
  const { feed, wait, text } = await showFeed({ load: () => Promise.reject(error), ...options })
  await feed.reload()
  await wait()
  expect(text()?.replace(/^!/, '')).toBe(toast)
})

it('ends where its page says so, and tells of a failed next page when asked to', async () => {
  const { feed, wait, text } = await showFeed({
    load: page => (page < 3 ? Promise.resolve({ posts: [{ id: page, content: '' }], pagination: { total: 3 } }) : Promise.reject(refused)),
    hasMore: ({ pagination }, _, held) => held < (pagination?.total ?? 0),
    nextFailure: { text: '加载更多失败', type: 'warning' },
  })
  await feed.reload()
  await feed.loadMore()
  await feed.loadMore()
  await wait()
  expect({ posts: feed.posts.value.length, hasMore: feed.hasMore.value, text: text() }).toEqual({
    posts: 2,
    hasMore: true,
    text: '!加载更多失败',
  })
})
