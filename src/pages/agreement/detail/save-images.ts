import { log, phone, words } from '@/phone'
import { hideAppLoading, showAppLoading, showAppModal, showAppToast } from '@/utils/device/feedback'
import { saveImageToAlbum } from '@/utils/device/save-image'

/** The phone tells a refused album in one of these words. */
const REFUSED = /auth deny|auth denied|permission|denied|album|photos/i

async function askForAlbum() {
  const { confirm } = await showAppModal({
    title: '需要相册权限',
    content: '保存承诺书图片需要访问系统相册，请在设置中开启后重试。',
    confirmText: '去开启',
  })
  if (confirm) phone.permissions?.openSettings()
}

/** Puts every page into the phone's album; those saved before a failure stay there. */
export async function saveImages(urls: string[], recordRequest: () => Promise<unknown>) {
  const many = urls.length > 1
  void showAppLoading({ title: many ? '正在保存承诺书图片...' : '正在保存图片...', mask: true })
  try {
    await recordRequest()
    for (const url of urls) await saveImageToAlbum(url, '下载承诺书图片失败')
    void hideAppLoading()
    void showAppToast({ title: many ? `已保存 ${urls.length} 张图片` : '图片已保存', type: 'success' })
  } catch (error) {
    log.error('the pages of an agreement could not be saved', error)
    void hideAppLoading()
    if (REFUSED.test(words(error))) await askForAlbum()
    else void showAppToast({ title: words(error) || '保存承诺书图片失败', type: 'error' })
  }
}
