import { ref } from 'vue'

import { onShow } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { isAppPlatform, isWeixinMiniProgram } from '@/utils/device/platform'
import { payErrorCode } from '@/utils/mall/pay-errors'
import { ensureAlipayReady, ensureWechatPayReady, type PayMethod } from '@/utils/mall/pay-providers'

const METHODS = {
  alipay: { ensure: ensureAlipayReady, missing: 'ALIPAY_PROVIDER_MISSING', unusable: '支付宝支付不可用' },
  wxpay: { ensure: ensureWechatPayReady, missing: 'WXPAY_PROVIDER_MISSING', unusable: '微信支付不可用' },
}

/** The ways to pay on this phone, and which of them are ready. */
export function usePayMethods(textOf: (error: unknown) => string) {
  const offersAlipay = isAppPlatform()
  const methods = offersAlipay ? (['alipay', 'wxpay'] as const) : (['wxpay'] as const)
  const selectedMethod = ref<PayMethod>('wxpay')
  let isChosen = false
  let isChecked = false
  /** Why a method can't be used; empty when it can. */
  const codes = ref<Record<PayMethod, string>>({ wxpay: '', alipay: '' })

  async function check(method: PayMethod, tell = false): Promise<boolean> {
    if (isWeixinMiniProgram()) return true
    try {
      await METHODS[method].ensure()
      codes.value[method] = ''
      return true
    } catch (error) {
      codes.value[method] = payErrorCode(error, METHODS[method].missing)
      if (tell) void showAppToast({ title: textOf(error), type: 'error' })
      return false
    }
  }

  function selectMethod(method: PayMethod) {
    isChosen = true
    selectedMethod.value = method
  }

  /** Checks them all, and chooses the first that is ready unless the user has chosen meanwhile. */
  async function checkAll() {
    isChecked = true
    const wechatReady = await check('wxpay', true)
    const alipayReady = offersAlipay && (await check('alipay'))
    if (isChosen) return
    selectedMethod.value = alipayReady || (!wechatReady && offersAlipay) ? 'alipay' : 'wxpay'
  }

  // Whoever comes back may have installed what was missing.
  onShow(() => isChecked && methods.forEach(method => void check(method)))

  return {
    methods,
    selectedMethod,
    selectMethod,
    check,
    checkAll,
    isReady: (method: PayMethod) => !codes.value[method],
    unavailableText: (method: PayMethod) =>
      codes.value[method] ? textOf({ code: codes.value[method], message: codes.value[method] }) : '',
    unusable: (method: PayMethod) => METHODS[method].unusable,
  }
}
