import { apiClient } from '@/utils/api/client'
import { copy } from '@/utils/device/copy'
import { showAppModal } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'

export interface DiaryExportResult {
  /** Where the package can be fetched; it may not be known yet. */
  url?: string
  /** There was one already. */
  reused?: boolean
}

const IN_BACKGROUND = '日记正在后台打包，完成后会通过站内通知提醒你'

async function showResult(result: DiaryExportResult | undefined) {
  const title = result?.reused ? '已有导出任务' : '导出任务已创建'
  if (!result?.url) return showAppModal({ title, content: `${IN_BACKGROUND}下载。`, showCancel: false, confirmText: '知道了' })
  const { confirm } = await showAppModal({
    title,
    content: `${IN_BACKGROUND}。也可复制下方链接，在浏览器中查看进度并下载（24 小时内有效）：\n${result.url}`,
    confirmText: '复制链接',
    cancelText: '关闭',
  })
  if (confirm) await copy(result.url, '链接已复制', '复制失败')
}

/** Packs all entries for a download; the backend allows it once for each account. */
export function useDiaryExport() {
  const { run: exportDiaries } = useSubmit(() => apiClient.post<DiaryExportResult>('/diaries/export'), {
    ask: () => ({
      title: '确认导出养宠日记？',
      content: '每个账号目前仅能导出一次。将打包你的日记内容和图片，生成 24 小时有效的下载链接，请生成后尽快下载保存。确定现在导出吗？',
      confirmText: '开始导出',
      confirmColor: '#FF3B30',
      cancelText: '再想想',
    }),
    loading: '正在创建...',
    failed: error => errorText(error, '导出失败，请稍后重试'),
    logged: '创建日记导出失败:',
    follow: showResult,
  })
  return { exportDiaries }
}
