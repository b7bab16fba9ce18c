import { expect, it } from 'vitest'

import { agreementAction, agreementStatus } from './agreement-step'
import type { AdoptionIntention } from './intention'

const signing = (more: AdoptionIntention['agreement'] = {}): Partial<AdoptionIntention> => ({ agreement: { instanceId: 7, ...more } })

it.each<{ of: Partial<AdoptionIntention>; giver: string[]; adopter: string[] }>([
  { of: signing({ status: 'completed', artifactStatus: 'ready' }), giver: ['已完成', '查看承诺书'], adopter: ['已完成', '查看承诺书'] },
  { of: signing({ status: 'completed' }), giver: ['承诺书生成中', '查看进度'], adopter: ['承诺书生成中', '查看进度'] },
  { of: signing({ viewerCanSignNow: true }), giver: ['待你签署', '继续签署'], adopter: ['待你签署', '继续签署'] },
  {
    of: signing({ viewerSignerStatus: 'completed' }),
    giver: ['等待对方签署', '查看承诺书'],
    adopter: ['等待承诺书归档', '查看承诺书'],
  },
  {
    of: signing({ viewerSignerStatus: 'waiting_turn' }),
    giver: ['等待轮到你', '查看承诺书'],
    adopter: ['等待送养者先签', '查看承诺书'],
  },
  { of: signing(), giver: ['签署中', '查看承诺书'], adopter: ['签署中', '查看承诺书'] },
  { of: { postAgreementLockedByOther: true }, giver: ['其他申请签署中', '其他申请签署中'], adopter: ['等待送养者发起', '等待发起'] },
])('tells both sides how $of stands', ({ of, giver, adopter }) => {
  const intention = { id: 1, ...of }
  const read = (side: 'giver' | 'adopter') => [agreementStatus(intention, side).text, agreementAction(intention, side).text]
  expect([read('giver'), read('adopter')]).toEqual([giver, adopter])
})

it('offers the giver to start only what can be started', () => {
  const start = (more: Partial<AdoptionIntention>) => agreementAction({ id: 1, ...more }, 'giver')
  expect(start({ status: 'pending' })).toEqual({ text: '签署承诺书', enabled: true, tone: 'warm' })
  expect(start({ status: 'rejected' })).toMatchObject({ text: '已拒绝', enabled: false })
  expect(start({ postAgreementLockedByOther: true })).toMatchObject({ enabled: false, tone: 'muted' })
})
