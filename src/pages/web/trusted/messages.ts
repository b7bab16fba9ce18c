import { log, words } from '@/phone'
import { openAgreementDetail, parseAgreementInstanceId } from '@/utils/adoption/agreement'
import { hideAppLoading, showAppLoading, showAppToast } from '@/utils/device/feedback'
import { saveImageToAlbum } from '@/utils/device/save-image'
import { goBack } from '@/utils/page/leave'
import { oncePending } from '@/utils/pending'
import { recordsOf, type Fields } from '@/utils/record'
import { trimmed } from '@/utils/text'

const warn = (title: string) => void showAppToast({ title, type: 'warning' })

async function saveAgreementImages(addresses: unknown) {
  const urls = (Array.isArray(addresses) ? addresses : []).map(trimmed).filter(Boolean)
  if (!urls.length) return warn('缺少可保存的合同图片')
  const many = urls.length > 1
  void showAppLoading({ title: many ? '正在保存合同图片...' : '正在保存图片...' })
  try {
    for (const url of urls) await saveImageToAlbum(url, '下载合同图片失败')
    void showAppToast({ title: many ? `已保存 ${urls.length} 张图片` : '图片已保存', type: 'success' })
  } catch (error) {
    log.error('the pictures of a web page could not be saved', error)
    void showAppToast({ title: words(error) || '保存合同图片失败', type: 'error' })
  } finally {
    void hideAppLoading()
  }
}

function openAgreement({ instanceId, title }: Fields) {
  const id = parseAgreementInstanceId(instanceId)
  if (!id) return warn('协议详情入口无效')
  openAgreementDetail({ instanceId: id, title: String(title ?? '') || '协议详情', method: 'redirectTo' })
}

const closePage = () => oncePending<unknown>('close-web-page', () => goBack())

/** What the service's pages may ask of the app. */
const ACTIONS: Record<string, (message: Fields) => unknown> = {
  saveAgreementImage: ({ imageUrls, imageUrl }) => saveAgreementImages(imageUrls || (imageUrl ? [imageUrl] : [])),
  openAgreementDetail: openAgreement,
  closeAgreement: closePage,
}

export function followMessages(data: unknown) {
  for (const message of recordsOf(Array.isArray(data) ? data : [data])) {
    const action = trimmed(message.action)
    if (Object.hasOwn(ACTIONS, action)) void ACTIONS[action]!(message)
  }
}
