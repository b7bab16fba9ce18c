import { expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'

import type { PetProfile } from '@/utils/pet/profile'

import { startApp } from '../../../test/start-app'
import { buildPetCollaborationSummary, formatPetSub, getPetShareBadge, initialOf } from './collaboration'
import type { PetSelectionSheetOptions } from './PetSelectionSheet.vue'

interface Sheet {
  show(options?: PetSelectionSheetOptions): Promise<void>
  hide(): void
}

const HOST = 'pages/doc/webview'

/** The app on a page that holds nothing but the sheet. */
async function start(options: Parameters<typeof startApp>[0] = {}) {
  let sheet: Sheet | undefined
  vi.doMock(`@/${HOST}.vue`, async () => {
    const { default: PetSelectionSheet } = await import('./PetSelectionSheet.vue')
    const { default: AppFeedbackHost } = await import('@/components/shell/AppFeedbackHost.vue')
    const keep = (instance: unknown) => void (sheet = (instance as Sheet | null) ?? sheet)
    return { default: defineComponent(() => () => [h(AppFeedbackHost), h(PetSelectionSheet, { ref: keep })]) }
  })
  const app = await startApp({ signedIn: '艾米', open: `/${HOST}`, ...options })
  const { useAuthStore } = await import('@/stores/auth')
  const store = useAuthStore()
  store.setUserInfo({ id: 1 })
  return {
    ...app,
    store,
    async show(wanted?: PetSelectionSheetOptions) {
      void sheet!.show(wanted)
      await app.settle()
    },
  }
}

it('tells with whom each pet is shared, and makes the picked one the selected pet', async () => {
  const app = await start()
  const picked = vi.fn<(pet: PetProfile) => void>()
  await app.show({ onSelect: picked })
  expect(app.text()).toContain('切换当前宠物')
  expect(app.text()).toMatch(/面包\s*共同养宠 · 已共享\s*柯基 · 与 老陈、艾米 共同管理/)

  await app.tap('面包')
  expect(app.store.selectedPet?.name).toBe('面包')
  expect(picked.mock.calls.map(([{ name }]) => name)).toEqual(['面包'])
  expect(app.text()).toContain('面包 已选中')
  await app.wait(400)
  expect(app.text()).not.toContain('切换当前宠物')
})

it('asks for no co-carers and says nothing where the page wants it so', async () => {
  const app = await start()
  await app.show({ mode: 'select', showCollaborationStatus: false, showSelectToast: false, showAddOption: false })
  expect(app.text()).toContain('请选择宠物')
  expect(app.text()).not.toContain('添加新宠物')
  expect(app.requests().filter(({ path }) => path.endsWith('/collaborators'))).toEqual([])
  await app.tap('豆包')
  expect(app.store.selectedPet?.name).toBe('豆包')
  expect(app.text()).not.toContain('已选中')
})

it('leads to the page that adds a pet when there is none to pick', async () => {
  const app = await start()
  await app.show({
    filterPet: ({ type }) => type === '鸟',
    emptyToastText: '请先添加鹦鹉',
    emptyNavigateUrl: '/pages/doc/webview?from=picker',
  })
  expect(app.text()).not.toContain('请先添加鹦鹉')
  await app.wait(300)
  expect(app.text()).toContain('请先添加鹦鹉')
  expect(app.modules.phone.openPages()).toHaveLength(2)
})

it('marks the pet that the page has chosen, and leads to a new one', async () => {
  const app = await start()
  await app.show({ selectedPetId: 1007 })
  expect(app.find('', '[aria-pressed="true"]').textContent).toContain('豆包')
  await app.tap('添加新宠物')
  await app.wait(300)
  expect(app.route()).toBe('pages/pet/add')
})

it('offers to try again when the pets could not be loaded', async () => {
  const app = await start()
  app.answer('GET /pets', () => new Error('offline'))
  await app.show({ emptyToastText: '请先添加宠物' })
  app.answer('GET /pets', () => ({ pets: [{ id: 1, name: '小白' }] }))
  await app.tap('重新加载')
  expect({ 小白: app.text().includes('小白'), 请先添加宠物: app.text().includes('请先添加宠物') }).toEqual({
    小白: true,
    请先添加宠物: false,
  })
})

it('shows the list of the last opening, whatever order the answers come in', async () => {
  const app = await start()
  const answers: ((data: object) => void)[] = []
  app.answer('GET /pets', () => new Promise(resolve => answers.push(resolve)))
  await app.show()
  await app.show({ title: '给谁记录？' })
  answers[1]!({ pets: [{ id: 1, name: '第二次' }] })
  answers[0]!({ pets: [{ id: 2, name: '第一次' }] })
  await app.settle()
  expect(app.text()).toContain('第二次')
  expect(app.text()).not.toContain('第一次')
})

it.each<[sub: string, badge: string | undefined, pet: object, answer?: object]>([
  [
    '柯基 · 与 小明 共同管理',
    '共同养宠 · 已共享',
    { breed: '柯基', collaboration_role: 'collaborator' },
    { owner: { id: 5, nickname: '小明' } },
  ],
  ['狗狗 · 共同记录中', '共同养宠 · 已共享', { type: '狗狗', collaboration_role: 'collaborator' }],
  ['柯基 · 已邀请 阿花', '邀请待对方同意', { breed: '柯基' }, { pendingInvitations: [{ id: 1, targetUser: { nickname: '阿花' } }] }],
  [
    '宠物 · 与 老陈 共同管理',
    '共同养宠 · 已共享',
    { collaborators: [{ user: { phone: '老陈' } }, { name: '阿花', inviteStatus: 'WAITING' }] },
  ],
  ['宠物', undefined, {}, { collaborators: [null], pendingInvitations: 'none' }],
])('reads who shares a pet: "%s"', (sub, badge, pet, answer) => {
  const profile = { id: 1, name: '豆包', ...pet }
  const listed = { ...profile, collaboration_summary: buildPetCollaborationSummary(profile, answer) }
  expect([formatPetSub(listed), getPetShareBadge(listed)?.text]).toEqual([sub, badge])
})

it('has a letter for who has no name', () => {
  const { accepted } = buildPetCollaborationSummary(
    { id: 1, name: '豆包' },
    { collaborators: [{ displayName: '  ' }, { displayName: ' 阿花' }] },
  )
  expect(accepted.map(initialOf)).toEqual(['人', '阿'])
})
