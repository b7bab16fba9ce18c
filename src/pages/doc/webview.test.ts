import { expect, it, vi } from 'vitest'
import { h } from 'vue'

import { navigateTo, topPage } from '@/phone'

import { showPage } from '../../../test/show-page'
import DocWebviewPage from './webview.vue'

vi.mock('@/phone/WebView.vue', () => ({ default: ({ src }: { src: string }) => h('p', src) }))

it.each([
  ['type=privacy', '隐私政策', 'https://www.pawlyra.example/pet-privacy.html'],
  ['type=vip-renew&title=%E8%AF%B4%E6%98%8E', '说明', 'https://www.pawlyra.example/pet-vip-renew.html'],
  ['type=other', '用户服务协议', 'https://www.pawlyra.example/pet-user.html'],
  ['type=privacy&url=https%3A%2F%2Fpawlyra.example%2Fa%3Fb%3D1', '详情页面', 'https://pawlyra.example/a?b=1'],
  ['url=http%3A%2F%2Fpawlyra.example&title=100%25', '100%', '仅支持 HTTPS 页面地址'],
  ['url=%E4&title=a', '', '请返回上一页重试'],
])('shows the document of "%s"', async (query, title, shown) => {
  const { wait, text } = await showPage(DocWebviewPage)
  await navigateTo(`/pages/next?${query}`)
  await wait()
  expect(topPage()!.title).toBe(title)
  expect(text()).toContain(shown)
})
