import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'

import { bus } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { usePetAlbumStore } from '@/stores/pet-album'

import { showPage } from '../../../test/show-page'
import CustomTabbar from './CustomTabbar.vue'

const world = vi.hoisted(() => ({ actions: [] as object[], opened: [] as string[], missing: false }))

vi.mock('@/utils/api/client', () => ({ apiClient: { get: async () => ({ actions: world.actions }) } }))
vi.mock('@/utils/device/feedback', () => ({ showAppToast: ({ title }: { title: string }) => void world.opened.push(title) }))
vi.mock('@/phone/pages/stack', async original => {
  const move = (name: string) => async (url: string) => {
    world.opened.push(`${name} ${url}`)
    if (world.missing) throw { errMsg: `${name}:fail` }
  }
  return { ...(await original<object>()), navigateTo: move('open'), redirectTo: move('replace'), switchTab: move('tab') }
})

const page = defineComponent(() => () => h(CustomTabbar))
const start = async (...actions: object[]) => {
  world.actions = actions.map(action => ({ icon: '/icon.svg', ...action }))
  return showPage(page)
}

beforeEach(() => {
  setActivePinia(createPinia())
  Object.assign(world, { opened: [], missing: false })
})

it('shows a badge until its shortcut was tapped, and a new one again', async () => {
  const meals = { id: 'meals', title: '餐谱', action_type: 'page', action_value: '/pages/a', badge_text: '新', badge_once: true }
  const mall = { id: 'mall', title: '商城', action_type: 'page', action_value: '/pages/b', badge_text: '满减' }
  const { tap, text, wait } = await start(meals, mall)
  await tap('快速')
  await tap('餐谱新')
  await wait(400)
  expect(text()).not.toContain('餐谱')
  await tap('快速')
  await tap('商城满减')
  await wait(400)
  await tap('快速')
  expect(text()).toMatch(/餐谱商城满减/)

  world.actions = [{ ...meals, icon: '/icon.svg', badge_text: '上新' }]
  bus.emit('quick-actions:refresh')
  await wait()
  expect(text()).toContain('餐谱上新')
})

it('looks for the shortcuts again when there were none', async () => {
  const { tap, text, wait } = await start()
  await tap('快速')
  expect(text()).toContain('暂无快捷功能')
  await tap('快速')
  await wait(400)
  world.actions = [{ title: '餐谱' }]
  await tap('快速')
  expect(text()).toContain('餐谱')
})

it('opens each kind of shortcut in its way', async () => {
  const login = 'open /pages/login/index'
  const WEB = 'https://www.pawlyra.example/a'
  const cases: [action: object, guest: string, member?: string][] = [
    [{ action_type: 'web', action_value: 'https://evil.example' }, '仅允许打开 pawlyra.example 及其子域名页面'],
    [{ action_type: 'web' }, '未配置跳转地址'],
    [{ action_type: 'web', action_value: WEB, webview_auth_enabled: '0' }, expect.stringMatching(/trusted.*&auth=0$/)],
    [{ action_type: 'web', action_value: WEB, webview_auth_enabled: '1' }, expect.stringMatching(/trusted.*&auth=1$/)],
    [{ feature_item_id: 5, target_value: WEB, target_webview_auth_enabled: '0' }, expect.stringMatching(/trusted.*&auth=0$/)],
    [{ feature_item_id: 5, target_value: WEB, target_webview_auth_enabled: '1' }, expect.stringMatching(/trusted.*&auth=1$/)],
    [{ action_type: 'tab', action_value: 'pages/user/index' }, 'tab /pages/user/index'],
    [
      { action_type: 'page', action_value: '/pages/a?x=1', metadata: { attach_pet_id: true } },
      'open /pages/a?x=1',
      'open /pages/a?x=1&petId=3',
    ],
    [{ action_type: 'page', action_value: '/pages/a?petId=9', metadata: { attach_pet_id: true } }, 'open /pages/a?petId=9'],
    [{ action_type: 'page', action_value: '/pages/a', requires_login: true }, login, 'open /pages/a'],
    [{ action_type: 'web', target_type: 'page', target_value: '/pages/b', feature_item_id: 5 }, 'open /pages/b'],
    [{ handler: 'handleRecordDiet' }, login, 'open /pages/weight/diet?petId=3'],
    [{ action_type: 'action', action_value: 'record-daily' }, login, 'open /pages/community/publish'],
    [{ action_type: 'action', action_value: 'open-knowledge' }, 'open /pages/blog/index'],
    [{ action_type: 'action', action_value: 'constructor' }, '功能暂未配置'],
    [{ action_type: 'mini', action_value: 'wx123' }, '暂未支持该跳转方式'],
  ]
  const { tap, wait } = await start(...cases.map(([action], index) => ({ ...action, id: `${index}`, title: `第${index}项` })))
  async function tapAll() {
    world.opened = []
    for (const index of cases.keys()) {
      await tap('快速')
      await tap(`第${index}项`)
      await wait(400)
    }
    return world.opened
  }
  expect(await tapAll()).toEqual(cases.map(([, guest]) => guest))
  useAuthStore().setUserInfo({ id: 1 })
  useAuthStore().setSelectedPet({ id: 3, name: '可乐' })
  expect(await tapAll()).toEqual(cases.map(([, guest, member = guest]) => member))
})

it('hands a request to publish to the publish page, and no draft of before', async () => {
  const { wait } = await start()
  useAuthStore().setUserInfo({ id: 1 })
  const handedOver = []
  for (const request of [{ draft: { content: '晒太阳' } }, { mode: 'edit', draft: { content: '旧的' } }]) {
    bus.emit('openDiaryQuickSheet', request)
    await wait()
    handedOver.push(usePetAlbumStore().publishDraft)
  }
  expect(handedOver).toEqual([{ content: '晒太阳' }, null])
  expect(world.opened).toEqual(['open /pages/community/publish', 'open /pages/community/publish'])
})

it('marks a tapped tab at once, and its own again when the tab cannot be opened', async () => {
  const { tap, find } = await start()
  const marked = () => find('[aria-current]')?.textContent?.trim()
  await tap('消息')
  expect(marked()).toBe('消息')
  world.missing = true
  await tap('我的')
  expect(marked()).toBeUndefined()
  expect(world.opened).toEqual(['tab /pages/im/index', 'tab /pages/user/index', 'open /pages/user/index', '页面暂未开放'])
})
