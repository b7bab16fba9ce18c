import { expect, it } from 'vitest'

import { buildCardViewModel } from './card'

it.each([
  [{ status: 'cancelled', viewerCanSignNow: true }, '已失效'],
  [{ status: 'signing', viewerCanSignNow: true }, '待我签'],
  [{ status: 'completed', artifactStatus: 'ready' }, '已归档'],
  [{ status: 'completed', artifactStatus: 'failed' }, '生成中'],
  [{ viewerSignerStatus: 'completed' }, '等待对方'],
  [{ viewerSignerStatus: 'waiting_turn' }, '等待轮到你'],
  [{}, '签署中'],
])('tags %j as "%s"', (agreement, tag) => expect(buildCardViewModel({ id: 1, ...agreement }).tag).toBe(tag))

it.each([
  [3, 1, 33, '1/3 已签署'],
  [0, 0, 0, '0/0 已签署'],
  [2, 5, 100, '5/2 已签署'],
])('of %i signers %i have signed: %i per cent', (signerCount, completedSignerCount, percent, progressText) =>
  expect(buildCardViewModel({ id: 1, signerCount, completedSignerCount })).toMatchObject({ percent, progressText }),
)
