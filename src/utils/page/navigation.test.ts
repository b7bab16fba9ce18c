import { beforeEach, expect, it, vi } from 'vitest'

import {
  inferTargetType,
  navigateToTarget,
  openAgreementSignPage,
  openFeatureItem,
  openFeatureTarget,
  openPage,
  openTrustedWebPage,
} from './navigation'

/** What the phone was asked to open, and what the user was told. */
const happened = vi.hoisted(() => ({ log: [] as string[], missing: false }))

vi.mock('@/phone/pages/stack', async original => {
  const move = (name: string) => async (url: string) => {
    happened.log.push(`${name} ${decodeURIComponent(url)}`)
    if (happened.missing) throw { errMsg: `${name}:fail` }
  }
  return { ...(await original<object>()), navigateTo: move('open'), redirectTo: move('replace'), switchTab: move('tab') }
})
vi.mock('@/utils/device/feedback', () => ({ showAppToast: ({ title }: { title: string }) => void happened.log.push(title) }))

beforeEach(() => Object.assign(happened, { log: [], missing: false }))

it('tells tabs, pages and web pages apart', () => {
  const kinds = ['', 'HTTPS://a.example', 'pages/user/index?x=1', '/pages/community/index', '/pages/user/tasks'].map(inferTargetType)
  expect(kinds).toEqual(['tab', 'web', 'tab', 'tab', 'page'])
})

const WEB = '/pages/web/trusted?url=https://www.pawlyra.example'
const CLOSED = { name: '商城', region_access_open: false }

it.each<[what: string, act: () => boolean, outcome: boolean, ...log: string[]]>([
  ['a tab', () => navigateToTarget({ targetType: 'PAGE', targetValue: '/pages/activity/index' }), true, 'tab /pages/activity/index'],
  ['a moved tab', () => navigateToTarget({ targetValue: 'pages/community/index?a=1' }), true, 'tab /pages/index/index?a=1'],
  ['a page', () => navigateToTarget({ targetValue: ' pages/pet/index?a=1 ' }), true, 'open /pages/pet/index?a=1'],
  ['nothing', () => navigateToTarget({ targetValue: ' ' }), false, '暂未配置跳转地址'],
  ['a strange site', () => openTrustedWebPage('https://evil.example'), false, '仅允许打开 pawlyra.example 及其子域名页面'],
  [
    'a feature on the web',
    () =>
      openFeatureItem({ id: 7, name: '活动', target_value: 'https://www.pawlyra.example/a?featureId=1', target_webview_auth_enabled: 1 }),
    true,
    `open ${WEB}/a?featureId=7&title=活动&auth=1`,
  ],
  ['a closed feature', () => openFeatureItem(CLOSED), false, 'open /pages/feature/unavailable?featureName=商城&targetType=tab'],
  [
    'a closed feature with another target',
    () => openFeatureItem({ ...CLOSED, id: 7, blocked_target_value: 'https://a.example', blocked_target_webview_auth_enabled: true }),
    false,
    'open /pages/feature/unavailable?featureName=商城&targetType=web&targetValue=https://a.example?featureId=7&targetAuth=1',
  ],
  ['an agreement', () => openAgreementSignPage({ instanceId: 12 }), true, `open ${WEB}/agreement/sign?instanceId=12&title=协议签署&auth=1`],
  [
    'an agreement for its signer',
    () => openAgreementSignPage({ instanceId: 12, signerToken: 'mine' }),
    true,
    `open ${WEB}/agreement/sign?instanceId=12&signerToken=mine&title=协议签署&auth=1`,
  ],
  ['a page for everybody', () => openTrustedWebPage('https://www.pawlyra.example/a'), true, `open ${WEB}/a&title=详情页面&auth=0`],
  ['no agreement', () => openAgreementSignPage({}), false, '缺少协议签署入口'],
])('opens %s', async (_, act, outcome, ...log) => {
  expect(act()).toBe(outcome)
  await Promise.resolve()
  expect(happened.log).toEqual(log)
})

it('tries the next way when a page cannot be opened, and tells the user when none is left', async () => {
  happened.missing = true
  navigateToTarget({ targetValue: '/pages/user/index' })
  openFeatureTarget({ regionAccessOpen: false })
  await vi.waitFor(() => expect(happened.log).toHaveLength(6))
  expect(happened.log).toEqual([
    'tab /pages/user/index',
    'open /pages/feature/unavailable?targetType=tab',
    'open /pages/user/index',
    'replace /pages/feature/unavailable?targetType=tab',
    '页面暂未开放',
    '页面暂未开放',
  ])
})

it('never puts a page in the place of the one it was tapped on', async () => {
  happened.missing = true
  expect(await openPage('/pages/community/detail?id=1')).toBe(false)
  expect(happened.log).toEqual(['open /pages/community/detail?id=1', '页面暂未开放'])
})
