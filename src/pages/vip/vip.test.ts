import { expect, it } from 'vitest'

import { benefitCards } from './benefits'
import { decodePlanSnapshot } from './plan-snapshot'
import * as texts from './plans'

it('tells what a plan costs and saves', () => {
  const month = { key: 'm', label: '年卡', price: 9.9, originalPrice: 19.9, durationDays: 30, badge: '超级热门推荐' }
  expect(
    Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, (text as (plan: texts.VipPlan) => unknown)(month)])),
  ).toMatchObject({
    getPlanDisplayName: '月卡',
    displayPlanBadge: '最热门',
    getPlanDurationText: '元 / 月',
    getPlanOriginalText: '¥19.9/月',
    getPlanFeatureText: '省 ¥10',
    getPlanPriceSummary: '¥9.9 / 月',
    savingPercent: 50,
    selectedPlanTipParts: ['月卡最受欢迎，相当于每天只需 ', '¥0.33', '，比原价节省 50% 费用'],
  })
  const odd = { key: 'o', label: ' VIP 会员', durationDays: 10, badge: '限时特惠活动' }
  expect([texts.getPlanDisplayName(odd), texts.displayPlanBadge(odd), texts.getPlanDurationText(odd), texts.formatPlanPrice('x')]).toEqual([
    '10天卡',
    '限时特惠',
    '元 / 10天',
    '0',
  ])
})

it('sorts benefits into cards', () => {
  expect(benefitCards([]).map(({ title }) => title)).toEqual(['全面提醒', '健康档案', '专属折扣', '免费预约', '服务保障', '专属客服'])
  expect(benefitCards([{ title: '售后无忧' }, '?'])).toEqual([
    { key: 'guard', title: '服务保障', description: '售后无忧' },
    { key: 'record', title: '健康档案', description: '?' },
  ])
})

it('reads the plan that the address holds', () => {
  const plan = { key: 'a', label: '10%', price: 5, durationDays: 0 }
  const given = [
    '',
    'x',
    '3',
    encodeURIComponent(JSON.stringify({ key: 'a', label: '10%', price: '5' })),
    '{"key":"a","label":"10%","price":5}',
  ]
  expect(given.map(decodePlanSnapshot)).toEqual([undefined, undefined, undefined, plan, plan])
})
