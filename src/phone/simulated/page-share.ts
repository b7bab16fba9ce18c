import './page-share.css'
import { ask, element, phoneLayer } from '../browser/dialogs'
import { call, topPage } from '../pages/stack'
import type { ShareContent, TimelineContent } from '../pages/types'
import type { NativeDialogs } from '../types'

/** In a mini-program the chat app shares pages: its menu lies above them, and the page tells what is sent. */
export function pageShare(dialogs: NativeDialogs) {
  async function sharePage(button?: Record<string, unknown>) {
    const page = topPage()
    if (!page) return
    const ways = [
      { text: '发送给朋友', hook: page.hooks.share, tell: () => call(page, 'share', { from: button ? 'button' : 'menu', data: button }) },
      // What a button shares is a part of the page, and goes to friends only.
      { text: '分享到朋友圈', hook: button ? [] : page.hooks.shareTimeline, tell: () => call(page, 'shareTimeline') },
    ].filter(({ hook }) => hook.length)
    if (!ways.length) return void dialogs.toast({ title: '当前页面不可分享' })

    const way = ways[await ask({ title: '分享到', choices: [...ways, { text: '取消' }], sheet: true, closable: true })]
    const [sent] = (way?.tell() ?? []) as (ShareContent | TimelineContent | undefined)[]
    if (sent) void dialogs.toast({ title: `已分享：${sent.title}（${'path' in sent ? sent.path : sent.query}）`, duration: 3000 })
  }

  const menu = element('button', 'phone-menu', '•••')
  menu.type = 'button'
  menu.setAttribute('aria-label', '转发此页')
  menu.onclick = () => void sharePage()
  phoneLayer().append(menu)
  return sharePage
}
