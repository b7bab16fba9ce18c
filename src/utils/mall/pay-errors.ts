import { fieldsOf } from '@/utils/record'

/** A payment failure that the app finds itself; its texts stand below. */
export const createPayError = (code: string) => Object.assign(new Error(code), { code })

const SHARED = {
  PAYMENT_PARAMS_MISSING: '获取支付参数失败，请稍后重试',
  ALIPAY_PARAMS_MISSING: '获取支付宝支付参数失败，请稍后重试',
  APP_PAY_SCENE_MISMATCH: '支付场景异常，请稍后重试',
  APP_PAYMENT_PARAMS_INVALID: '支付参数异常，请稍后重试',
  GET_ALIPAY_PARAMS_FAILED: '获取支付宝支付参数失败',
  ALIPAY_APPID_MISSING: '支付宝应用配置缺失，请联系管理员',
  ALIPAY_PRIVATE_KEY_MISSING: '支付宝私钥配置缺失，请联系管理员',
  ALIPAY_PRIVATE_KEY_INVALID: '支付宝私钥格式无效，请联系管理员',
  ALIPAY_NOTIFY_URL_MISSING: '支付宝回调地址配置缺失，请联系管理员',
  ORDER_NO_REQUIRED: '订单号异常，请稍后重试',
  ORDER_AMOUNT_INVALID: '订单金额异常，请稍后重试',
  WXPAY_PROVIDER_MISSING: '当前安装包未集成微信支付，请安装自定义基座或正式版',
  WXPAY_NOT_READY: '请先安装并登录微信后再试',
  ALIPAY_PROVIDER_MISSING: '当前安装包未集成支付宝支付，请安装自定义基座或正式版',
  ALIPAY_NOT_READY: '请先安装并登录支付宝后再试',
}

const VIP_PAY_ERROR_MESSAGES: Readonly<Record<string, string>> = {
  ...SHARED,
  PLATFORM_NOT_SUPPORTED: '暂不支持该平台',
  PAYMENT_METHOD_NOT_SUPPORTED: '暂不支持该支付方式',
  APPLE_IAP_UNAVAILABLE: '当前设备未开启苹果内购',
  VIRTUAL_PAYMENT_UNAVAILABLE: '当前微信版本暂不支持虚拟支付，请升级微信后再试',
  WXA_SESSION_EXPIRED: '微信登录态已过期，请重新进入小程序后再试',
  WXA_VPAY_CONFIG_MISSING: '虚拟支付配置缺失，请联系管理员',
  WXA_PAY_NOT_AVAILABLE: '小程序VIP购买灰度开放中，暂未对当前账号开放',
}

const MALL_PAY_ERROR_MESSAGES: Readonly<Record<string, string>> = {
  ...SHARED,
  PLATFORM_NOT_SUPPORTED: '当前平台暂不支持支付',
  PAYMENT_METHOD_NOT_SUPPORTED: '当前平台暂不支持该支付方式',
  WECHAT_ORDER_PARAM_CONFLICT: '该订单支付参数已失效，请取消后重新下单',
  USER_OPENID_REQUIRED: '请使用微信小程序支付',
  ORDER_NOT_PAYABLE: '订单状态不正确，不能支付',
  ORDER_NOT_FOUND: '订单不存在或无权访问',
  GET_PAY_PARAMS_FAILED: '获取支付参数失败',
}

const text = (value: unknown) => (typeof value === 'string' ? value : '')

function wordsOf(error: unknown) {
  const { errMsg, message, code, data } = fieldsOf(error)
  return { errMsg: text(errMsg), message: text(message), code: text(code) || text(message) || text(fieldsOf(data).message) }
}

/** The user stepped back in the provider's app: no failure. */
export function isPayCancelled(error: unknown): boolean {
  const { errMsg, message } = wordsOf(error)
  return [errMsg, message].some(words => words.includes('cancel'))
}

/** The code that a failure goes by in usage events and beside a payment method. */
export function payErrorCode(error: unknown, fallback: string): string {
  const { code, message } = fieldsOf(error)
  return text(code) || text(message) || fallback
}

/** What the phone says when the provider is missing, or its app isn't there. */
function phoneText({ errMsg, message, code }: ReturnType<typeof wordsOf>): string {
  const says = (...words: string[]) => words.some(word => errMsg.includes(word) || message.includes(word))
  const isAlipay = code.includes('ALIPAY') || `${errMsg} ${message}`.toLowerCase().includes('alipay')
  if (says('service not found', 'not support')) return isAlipay ? SHARED.ALIPAY_PROVIDER_MISSING : SHARED.WXPAY_PROVIDER_MISSING
  if (says('not installed', 'service not ready', '未安装')) return isAlipay ? SHARED.ALIPAY_NOT_READY : SHARED.WXPAY_NOT_READY
  return ''
}

const rowOf = (table: Readonly<Record<string, string>>, code: string) => (Object.hasOwn(table, code) ? table[code] : undefined)
const isCode = (word: string) => /^[A-Z\d_]+$/.test(word)

export function resolveVipPayErrorMessage(error: unknown): string {
  const words = wordsOf(error)
  const { code, message } = words
  const known = phoneText(words) || rowOf(VIP_PAY_ERROR_MESSAGES, code)
  if (known) return known
  return (isCode(code) && message && !isCode(message) ? message : code) || '开通失败，请稍后再试'
}

export function resolveMallPayErrorMessage(error: unknown): string {
  const words = wordsOf(error)
  return phoneText(words) || rowOf(MALL_PAY_ERROR_MESSAGES, words.code) || words.code || '支付失败，请稍后再试'
}
