import { expect, it } from 'vitest'

import { phrasesOf } from './phrases'

it('breaks behind clauses, and inside long ones only between words', () => {
  expect(phrasesOf('删除后无法恢复，确认删除吗？', 15)).toEqual(['删除后无法恢复，', '确认删除吗？'])
  expect(phrasesOf('拉黑后将不再看到对方的分享和《评论》。', 15).slice(-3)).toEqual(['的', '分享', '和《评论》。'])
  expect(phrasesOf('', 15)).toEqual([])
})
