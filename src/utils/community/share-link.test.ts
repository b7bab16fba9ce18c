import { beforeEach, expect, it } from 'vitest'

import { usePhone, type RequestOptions } from '@/phone'
import { browserPhone } from '@/phone/browser'

import {
  buildPostShareOptions,
  buildShareTitle,
  extractShareCode,
  prepareCommunityPostShare,
  readShareCodeFromOptions,
  sanitizeShareCode,
  shareLinkRequest,
} from './share-link'

let answer: unknown
const sent: RequestOptions[] = []

beforeEach(() => {
  sent.length = 0
  usePhone({
    ...browserPhone(),
    async request(options) {
      sent.push(options)
      if (answer instanceof Error) throw answer
      return { statusCode: 200, data: answer }
    },
  })
})

it.each([
  ['Xy_9', 'Xy_9'],
  [' Ab-12 ', 'Ab-12'],
  ['abc', ''],
  ['?share_code=Ab%2D12&x=1', 'Ab-12'],
  ['pawlyra://open?CODE=ab#x', 'ab'],
  ['?barcode=abcd', ''],
  ['?code=%E0%A4%A&next=/u/Xy_9', 'Xy_9'],
  ['https://www.pawlyra.example/u/Xy_9?from=chat', 'Xy_9'],
  ['https://www.pawlyra.example/U/../../user', ''],
  ['pages/index/index', ''],
  [undefined, ''],
])('reads the share code of %j as %j', (value, code) => {
  expect(extractShareCode(value)).toBe(code)
})

it('keeps only what a code is made of', () => {
  expect(sanitizeShareCode(' ab c!d/..?')).toBe('abcd')
})

it('looks for a code where a launch may hold one, its own name first', () => {
  const url = 'https://www.pawlyra.example/u/from-url'
  expect(readShareCodeFromOptions({ query: { share_code: 'abcd' }, url })).toEqual({ code: 'abcd', raw: 'abcd' })
  expect(readShareCodeFromOptions({ path: 'pages/index/index', href: url })).toEqual({ code: 'from-url', raw: url })
  expect(readShareCodeFromOptions()).toEqual({ code: '', raw: '' })
})

it.each([
  [{ content: '  早上\n好 ' }, '早上 好'],
  [{ content: ' ', title: '标题' }, '标题'],
  [{ content: ' ' }, '养宠分享，帮到更多宠友'],
  [{ content: '猫'.repeat(40) }, `${'猫'.repeat(32)}...`],
  [{ content: `${'猫'.repeat(31)}🐱🐱` }, `${'猫'.repeat(31)}...`],
])('gives %j the share title %j', (post, title) => {
  expect(buildShareTitle(post)).toBe(title)
})

it('shares a title and a line about the app', () => {
  expect(buildPostShareOptions({ id: 5, content: '好', images: ['/a.png'] })).toEqual({
    postId: 5,
    shareTitle: '好',
    shareImage: '/a.png',
    shareText: '好\n打开Pawlyra查看更多养宠分享',
  })
})

it('asks for a link without a token', async () => {
  answer = '{"status":"success","data":{"code":"Xy_9"}}'
  expect(await prepareCommunityPostShare({ id: 5, content: '好' })).toMatchObject({
    shareText: '好',
    shareLink: expect.stringMatching(/^https:.*\/u\/Xy_9$/) as string,
  })
  expect(sent[0]).toMatchObject({ method: 'POST', data: { targetType: 'community_post', targetId: 5 } })
  expect(sent[0]?.header).not.toHaveProperty('Authorization')
})

it.each([
  [
    { success: true, data: { code: 'abcd' } },
    { message: '分享链接请求失败', code: 'SHARE_LINK_REQUEST_FAILED', statusCode: 200 },
  ],
  ['Bad Gateway', { message: '分享链接请求失败' }],
  [
    { status: 'error', code: 'GONE', message: '已删除' },
    { message: '已删除', code: 'GONE' },
  ],
  [new Error('offline'), { message: '网络错误，请稍后再试', code: 'NETWORK_ERROR', statusCode: 0 }],
])('refuses the answer %j', async (given, error) => {
  answer = given
  await expect(shareLinkRequest({ url: '/share-links/abcd' })).rejects.toMatchObject(error)
})

it('asks for no link to a post without an id', async () => {
  await expect(prepareCommunityPostShare({}, { postId: 'abc' })).rejects.toThrow('分享目标无效')
  await expect(prepareCommunityPostShare({})).rejects.toThrow('TARGET_ID_INVALID')
  expect(sent).toEqual([])
})
