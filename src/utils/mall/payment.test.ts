import { expect, it } from 'vitest'

import { createPayError, resolveMallPayErrorMessage, resolveVipPayErrorMessage } from './pay-errors'
import { alipayParams, wechatAppParams } from './pay-providers'

it('finds the words for a failed payment', () => {
  const refused = { code: 'REQUEST_FAILED', message: '请求失败' }
  const cases: [error: unknown, mall: string, vip: string][] = [
    [createPayError('PLATFORM_NOT_SUPPORTED'), '当前平台暂不支持支付', '暂不支持该平台'],
    [{ errMsg: 'pay:fail not installed' }, '请先安装并登录微信后再试', '请先安装并登录微信后再试'],
    [{ errMsg: 'pay:fail Alipay not installed' }, '请先安装并登录支付宝后再试', '请先安装并登录支付宝后再试'],
    [refused, 'REQUEST_FAILED', '请求失败'],
    [new Error('APPLE_ORDER_CREATE_FAILED'), 'APPLE_ORDER_CREATE_FAILED', 'APPLE_ORDER_CREATE_FAILED'],
    [{ code: 'ORDER_NOT_PAYABLE', message: '不能支付了' }, '订单状态不正确，不能支付', '不能支付了'],
    [{}, '支付失败，请稍后再试', '开通失败，请稍后再试'],
    [{ code: 'constructor' }, 'constructor', 'constructor'],
  ]
  expect(cases.map(([error]) => [resolveMallPayErrorMessage(error), resolveVipPayErrorMessage(error)])).toEqual(
    cases.map(([, mall, vip]) => [mall, vip]),
  )
})

it('hands over only parameters that the provider of an app can read', () => {
  const app = { appid: 1, partnerid: 1, prepayid: 1, noncestr: 1, timestamp: 1, sign: 1 }
  const page = { timeStamp: 1, nonceStr: 1, package: 1, paySign: 1 }
  const codeOf = (run: () => unknown) => {
    try {
      run()
      return 'ok'
    } catch (error) {
      return (error as Error).message
    }
  }
  const answers = [
    { paymentParams: app },
    { paymentParams: { ...app, ...page }, payScene: 'APP' },
    { paymentParams: app, pay_scene: 'JSAPI' },
    { paymentParams: page },
    { paymentParams: { ...app, sign: '' } },
    {},
  ]
  const mismatch = 'APP_PAY_SCENE_MISMATCH'
  expect(answers.map(answer => codeOf(() => wechatAppParams(answer)))).toEqual([
    'ok',
    'ok',
    mismatch,
    mismatch,
    'APP_PAYMENT_PARAMS_INVALID',
    'PAYMENT_PARAMS_MISSING',
  ])
  expect([{ paymentParams: 'a=1' }, { paymentParams: {} }, {}].map(answer => codeOf(() => alipayParams(answer)))).toEqual([
    'ok',
    'APP_PAYMENT_PARAMS_INVALID',
    'ALIPAY_PARAMS_MISSING',
  ])
})
