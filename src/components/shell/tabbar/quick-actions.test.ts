import { expect, it } from 'vitest'

import { buildPublishDraft } from './publish-draft'
import { readQuickActions } from './quick-actions'

it('reads shortcuts under their older and newer names, in their order', () => {
  const read = readQuickActions([
    {
      id: 1,
      title: '二',
      order: 1,
      is_full_width: '1',
      metadata: '{"badge_text":" 新 ","quick_action_badge_once":"true","requires_login":1}',
    },
    { key: 'three', name: '三', order: 1, type: 'WEB', target: 'https://a.example', iconText: '叁号', badge_once: false, metadata: '{' },
    { text: '一', handler: 'handleRecordBill', featureItemId: '5', metadata: { quick_action_badge_once: true } },
    'no record',
  ])
  expect(read.map(({ title, letter }) => title + letter)).toEqual(['一一', '快捷功能快', '二二', '三叁'])
  expect(read).toMatchObject([
    { id: '', action_type: 'action', action_value: 'handleRecordBill', feature_item_id: 5, is_feature: true, badge_once: true },
    { action_type: 'page', action_value: '', icon_background: '#f9f9fb', badge_background: '#ffebe8', badge_color: '#ff4d4f' },
    { id: '1', is_full_width: true, badge_text: '新', badge_once: true, requires_login: true, is_feature: false },
    { id: 'three', action_type: 'web', action_value: 'https://a.example', badge_once: false, is_full_width: false },
  ])
  expect(readQuickActions({ actions: [] })).toEqual([])
})

it('hands only what is there to the publish page, and nothing of a post that exists', () => {
  const pet = { id: 3, name: '可乐' }
  const cases: [request: unknown, draft: unknown][] = [
    [undefined, undefined],
    ['text', undefined],
    [{ images: [], content: '', visibility: null, pet: null }, undefined],
    [{ mode: 'edit', draft: { content: '旧的' } }, undefined],
    [{ post: { id: 1 }, content: '旧的' }, undefined],
    [
      { content: '外', source: 7, pet, draft: { content: '内', images: ['a.jpg'] } },
      { content: '内', images: ['a.jpg'], pet },
    ],
    [{ visibility: 'public', content: '有', draft: { visibility: '' } }, { content: '有' }],
  ]
  for (const [request, draft] of cases) expect(buildPublishDraft(request)).toEqual(draft)
})
