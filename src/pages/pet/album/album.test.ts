import { describe, expect, it, vi } from 'vitest'

import type { LoginSessionGrant } from '@/utils/api/session'

import { startApp } from '../../../../test/start-app'

/** Opens the upload sheet and picks these files, as if the phone's album had given them. */
async function pick(app: Awaited<ReturnType<typeof startApp>>, names: string[]) {
  const { keepFile } = await import('@/phone/browser/files')
  const files = names.map(name => keepFile(new File([name], name, { type: 'image/png' })))
  app.phone.images.choose = async () => ({ tempFilePaths: files })
  app.phone.permissions!.check = names => ({
    allGranted: true,
    grantedList: names,
    deniedList: [],
    deniedDontAskAgainList: [],
    doNotAskAgain: false,
    states: {},
  })
  await app.tap('上传照片')
  await app.tap('选择照片')
  await app.tap('从相册选择')
  await app.wait(400)
}

it('saves the photos that arrived, and keeps the failed one for another try', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  expect(app.sees('全部 64')).toBe(true)
  await pick(app, ['a.png', 'b.png', 'c.png'])
  let sent = 0
  app.answer('POST /uploads', () => ((sent += 1) === 2 ? new Error('lost') : undefined))
  await app.tap('保存到相册（3 张）')
  await app.wait(400)

  expect(app.requests('POST', '/pet-album/photos')[0]?.body).toMatchObject({ items: [{}, {}] })
  expect(app.seen('全部 66', '1 张照片上传失败', '已保存到相册')).toEqual({
    '全部 66': true,
    '1 张照片上传失败': true,
    已保存到相册: false,
  })
  await app.tap('重新上传')
  await app.wait(400)
  expect(app.seen('全部 67', '上传失败')).toEqual({ '全部 67': true, 上传失败: false })
})

it('saves photos once, also when the answer was lost and only one of them is sent again', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await pick(app, ['a.png', 'b.png', 'c.png'])
  let sent = 0
  app.answer('POST /uploads', () => ((sent += 1) === 2 ? new Error('lost') : undefined))
  app.answer('POST /pet-album/photos', async (_, own) => {
    await own()
    return new Error('lost')
  })
  await app.tap('保存到相册（3 张）')
  await app.wait(400)
  expect(app.sees('3 张照片上传失败')).toBe(true)
  app.answer('POST /pet-album/photos', (_, own) => own())
  await app.tap('重传')
  await app.wait(400)
  await app.tap('重新上传')
  await app.wait(400)
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  await Promise.all([usePetAlbumStore().fetchSummary(), app.settle()])
  expect(app.seen('全部 67', '上传失败')).toEqual({ '全部 67': true, 上传失败: false })
})

it('puts no photo into the album of whoever signs in while it is on its way', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await pick(app, ['a.png', 'b.png'])
  const { arrived, release } = app.hold('POST /uploads')
  await app.tap('保存到相册（2 张）')
  await arrived
  const { applyLoginSession, clearSession } = await import('@/utils/api/session')
  const { apiClient } = await import('@/utils/api/client')
  await clearSession()
  const grant = await apiClient.post<LoginSessionGrant>('/user/login/password', { identifier: '13800000002', password: 'pawlyra123' })
  await applyLoginSession(grant, { userInfo: grant.user })
  release()
  await app.wait(1000)
  expect(app.requests('POST', '/pet-album/photos')).toHaveLength(0)
})

it.each(['/uploads', '/pet-album/photos'])('saves photos once that a sign-out has stopped at %s, for their own user alone', async path => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  async function stop(phone: string) {
    await pick(app, ['a.png', 'b.png'])
    const { arrived, release } = app.hold(`POST ${path}`)
    await app.tap('保存到相册（2 张）')
    await arrived
    await app.signInAnew(phone)
    release()
    await app.wait(400)
  }
  await stop('13800000001')
  await app.tap('重新上传')
  await app.wait(400)
  expect(app.seen('全部 66', '上传失败')).toEqual({ '全部 66': true, 上传失败: false })
  await stop('13800000002')
  expect(app.sees('上传失败')).toBe(false)
})

it('files photos under the pet that was chosen when the upload began', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await pick(app, ['a.png'])
  await app.tap('小灰', 'button[aria-pressed]')
  let arrived = () => {}
  app.answer('POST /uploads', () => new Promise<Response>(resolve => (arrived = () => resolve(new Response(null, { status: 204 })))))
  app.find('保存到相册（1 张）', 'button').click()
  await app.wait(400)
  await app.tap('上传照片')
  await app.tap('豆包', 'button[aria-pressed]')
  arrived()
  await app.wait(400)
  expect(app.requests('POST', '/pet-album/photos')[0]?.body).toMatchObject({ petId: 1006 })
  // The end of one upload leaves alone what is being picked for the next.
  expect(app.find('豆包', 'button[aria-pressed]').getAttribute('aria-pressed')).toBe('true')
})

it('uploads no photo that was taken out again, and never more than nine', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await pick(app, ['a.png', 'b.png', 'c.png'])
  await app.tap('移除第 1 张')
  await app.tap('添加', '[role="dialog"] button')
  expect(app.route()).toBe('pages/pet/add')
  await app.back()
  const counts: unknown[] = []
  app.phone.images.choose = async ({ count }) => (counts.push(count), { tempFilePaths: [] })
  await app.tap('选择照片')
  await app.tap('从相册选择')
  await app.wait(400)
  await app.tap('保存到相册（2 张）')
  await app.wait(400)
  const photos = app.requests('POST', '/uploads').map(({ body }) => ((body as FormData).get('file') as File).text())
  expect({ counts, photos: await Promise.all(photos) }).toEqual({ counts: [7], photos: ['b.png', 'c.png'] })
})

it('waits for another tap when a photo turns out to be unreadable while the others are saved', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await pick(app, ['a.png'])
  let arrive = () => {}
  app.phone.images.choose = ({ onChosen }) => {
    onChosen?.()
    return new Promise(resolve => (arrive = () => resolve({ tempFilePaths: [], unreadable: 1 })))
  }
  await app.tap('选择照片')
  await app.tap('从相册选择')
  await app.wait(400)
  await app.tap('保存到相册（1 张）')
  arrive()
  await app.wait(400)
  expect([app.requests('POST', '/uploads').length, app.sees('1 张照片无法读取')]).toEqual([0, true])
  await app.tap('保存到相册（1 张）')
  await app.wait(400)
  expect(app.sees('全部 65')).toBe(true)
})

it('sends failed photos with the next ones, unless they were dropped', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await pick(app, ['a.png', 'b.png'])
  app.answer('POST /uploads', () => new Error('offline'))
  await app.tap('保存到相册（2 张）')
  await app.wait(400)
  await app.tap('删除', '.ways button')
  expect(app.sees('1 张照片上传失败')).toBe(true)
  await pick(app, ['c.png'])
  app.answer('POST /uploads', () => undefined)
  await app.tap('保存到相册（2 张）')
  await app.wait(400)
  expect(app.requests('POST', '/pet-album/photos').map(({ body }) => body)).toMatchObject([{ items: [{}, {}] }])

  await pick(app, ['d.png'])
  app.answer('POST /uploads', () => new Error('offline'))
  await app.tap('保存到相册（1 张）')
  await app.wait(400)
  await pick(app, ['e.png'])
  await app.tap('删除失败项')
  expect(app.seen('保存到相册（1 张）', '上传失败')).toEqual({ '保存到相册（1 张）': true, 上传失败: false })
})

/** Publishes what the album has handed over, and answers what was sent. */
async function publish(app: Awaited<ReturnType<typeof startApp>>) {
  for (const step of ['选择发布到的社区', '柯基短腿俱乐部', '发布到该社区']) await app.tap(step)
  await app.wait(400)
  await app.tap('发布', 'button')
  return app.requests('POST', '/community/posts').at(-1)?.body
}

it('publishes the marked photos in their order, at most nine, and as no pet when they show several', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await app.tap('管理')
  await app.tap('全选已加载')
  await app.tap('写成分享')
  expect(app.seen('养宠分享最多选择9张照片', '已选 30 张')).toEqual({ 养宠分享最多选择9张照片: true, '已选 30 张': true })
  await app.tap('取消全选')
  await app.tap('管理')
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  const { items } = usePetAlbumStore().getTabState('all')
  const marked = [items[1]!, items[0]!, ...items.slice(2, 9)]
  const tapPhoto = async ({ image_url: url }: { image_url: string }) => {
    document.querySelector<HTMLElement>(`.page:not([inert]) [aria-label^="选择照片"]:has(img[src="${url}"])`)!.click()
    await app.settle()
  }
  for (const photo of [...marked, items[9]!]) await tapPhoto(photo)
  await app.tap('写成分享')
  expect([app.route(), app.sees('已选 10 张')]).toEqual(['pages/pet/album', true])
  await tapPhoto(items[9]!)
  await app.tap('写成分享')
  expect(await publish(app)).toMatchObject({
    images: marked.map(({ image_url: url }) => url),
    album_photo_ids: marked.map(({ id }) => id),
    pet_id: null,
  })
})

it('deletes the marked photos and no others, none of another tab among them', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await app.tap('管理')
  await app.tap('选择照片')
  await app.tap('小灰 18')
  await app.tap('管理')
  await app.tap('选择照片')
  await app.tap('选择照片')
  const marked = [...document.querySelectorAll('.page:not([inert]) [aria-label^="选择照片，第"] img')].map(photo =>
    photo.getAttribute('src'),
  )
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  const { items } = usePetAlbumStore().getTabState('1006')
  await app.tap('删除')
  app.answer('DELETE /pet-album/photos', () => new Error('offline'))
  await app.tap('确认删除')
  expect(app.seen('删除失败，请稍后重试', '删除成功', '小灰 18')).toEqual({
    '删除失败，请稍后重试': true,
    删除成功: false,
    '小灰 18': true,
  })
  app.answer('DELETE /pet-album/photos', (_, own) => own())
  await app.tap('确认删除')
  const { body } = app.requests('DELETE', '/pet-album/photos').at(-1)!
  const { ids } = body as { ids: number[] }
  expect(ids.length).toBe(2)
  expect(items.filter(({ id }) => ids.includes(id)).map(photo => photo.image_url)).toEqual(marked)
  expect(app.sees('小灰 16')).toBe(true)
})

it('goes on with the next photos once all loaded ones were deleted', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await app.tap('管理')
  await app.tap('全选已加载')
  expect(app.sees('已选 30 张')).toBe(true)
  await app.tap('删除')
  await app.tap('确认删除')
  expect(app.seen('全部 34', '还没有照片')).toEqual({ '全部 34': true, 还没有照片: false })
  await app.tap('管理')
  await app.tap('全选已加载')
  expect(app.sees('已选 30 张')).toBe(true)
})

it('shows no photo any more that was deleted on another phone, once it is pulled down', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await app.tap('上拉加载更多')
  const shown = () => [...document.querySelectorAll('[aria-label="查看照片"] img')].map(photo => photo.getAttribute('src'))
  const [, ...others] = shown()
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  const [first] = usePetAlbumStore().getTabState('all').items
  const { call } = await import('../../../../test/backend')
  await call('艾米', 'DELETE', '/pet-album/photos', { ids: [first!.id] })
  await app.swipe('今天', 0, 300)
  await app.wait(400)
  await app.tap('上拉加载更多')
  expect([app.sees('全部 63'), shown().slice(0, others.length)]).toEqual([true, others])
})

it('selects every photo that was loaded', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/pet/album' })
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  for (let page = 0; page < 5; page += 1) await Promise.all([usePetAlbumStore().loadMoreTab('all'), app.settle()])
  await app.tap('管理')
  await app.tap('全选已加载')
  expect(app.sees('已选 180 张')).toBe(true)
})

it('offers to load a tab again that could not be loaded', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  app.answer('GET /pet-album/photos', () => new Error('offline'))
  await app.tap('奶茶 19')
  app.answer('GET /pet-album/photos', () => undefined)
  await app.tap('重新加载')
  expect(app.seen('加载失败', '已经到底了')).toEqual({ 加载失败: false, 已经到底了: true })
})

it('tells of a failed load only in its own tab', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  let lose = () => {}
  app.answer('GET /pet-album/photos', () => new Promise(resolve => (lose = () => resolve(new Error('offline')))))
  await app.go('/pages/pet/album')
  app.answer('GET /pet-album/photos', () => undefined)
  await app.tap('小灰 18')
  lose()
  await app.settle()
  expect(app.seen('加载失败', '已经到底了')).toEqual({ 加载失败: false, 已经到底了: true })
  await app.tap('全部 64')
  await app.tap('上拉加载更多')
  expect(app.requests('GET', '/pet-album/photos').at(-1)?.query.page).toBe('2')
  app.answer('GET /pet-album/photos', () => new Error('offline'))
  await app.tap('上拉加载更多')
  expect(app.sees('加载失败')).toBe(true)
  await app.tap('小灰 18')
  expect(app.sees('加载失败')).toBe(false)
})

it('knows after a night that the photos of yesterday are not of today', async () => {
  const items = [{ id: 1, image_url: 'a.png', create_time: '2026-03-10 09:00:00' }]
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/pet/album',
    answers: { 'GET /pet-album/photos': () => ({ items, pagination: { total: 1 } }) },
  })
  expect(app.sees('今天 1 张')).toBe(true)
  vi.setSystemTime('2026-03-11T08:00:00')
  document.dispatchEvent(new Event('visibilitychange'))
  await app.settle()
  expect(app.seen('今天 1 张', '本周 1 张')).toEqual({ '今天 1 张': false, '本周 1 张': true })
})

it('asks for another pet when the one that photos wait for is gone', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  await pick(app, ['a.png'])
  await app.tap('小灰', 'button[aria-pressed]')
  app.answer('POST /uploads', () => new Error('offline'))
  await app.tap('保存到相册（1 张）')
  await app.wait(400)
  app.answer('POST /uploads', () => undefined)
  await app.go('/pages/setting/index')
  const { forgetPet } = await import('../pets')
  forgetPet(1006)
  await app.back()
  await app.tap('重新上传')
  expect(app.sees('请选择关联宠物')).toBe(true)
  await app.tap('上传照片')
  await app.tap('豆包', 'button[aria-pressed]')
  await app.tap('保存到相册（1 张）')
  await app.wait(400)
  expect(app.requests('POST', '/pet-album/photos').map(({ body }) => body)).toMatchObject([{ petId: 1007 }])
})

it('stays on the tab that the user has tapped while the album was loading', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  const chosen = () => app.find('', '.tabs [aria-pressed="true"]').textContent?.trim()
  await app.go('/pages/pet/album?petId=1006')
  expect(chosen()).toBe('小灰 18')
  const summary = app.hold('GET /pet-album/summary')
  await app.go('/pages/pet/album?petId=1006')
  await app.tap('奶茶 19')
  summary.release()
  await app.settle()
  expect(chosen()).toBe('奶茶 19')
  await app.tap('查看照片')
  await app.back()
  expect(chosen()).toBe('奶茶 19')
  // The page below loads anew, with the pet it was opened for.
  await app.back()
  expect(chosen()).toBe('小灰 18')
})

it('asks a guest to sign in once, then leaves', async () => {
  const app = await startApp({ open: '/pages/pet/album' })
  expect(app.route()).toBe('pages/login/index')
  await app.back()
  expect(app.route()).toBe('pages/index/index')
})

describe('a photo of the album', () => {
  /** Opens the album, then this photo of it; by default the first. */
  async function view(index = 0) {
    const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
    const { usePetAlbumStore } = await import('@/stores/pet-album')
    const album = usePetAlbumStore()
    const ids = album.getTabState('all').items.map(({ id }) => id)
    const { navigateTo } = await import('@/phone')
    await Promise.all([navigateTo(`/pages/pet/album-preview?id=${ids[index]}&tab=all`), app.settle()])
    const deleteIt = async () => {
      await app.tap('删除照片')
      await app.tap('确认删除')
    }
    return { app, album, ids, deleteIt, place: () => document.querySelector('.pager')?.getAttribute('aria-label') }
  }

  it('gives way to the next one once it is deleted, the last one to the one before', async () => {
    const { app, ids, deleteIt, place } = await view(28)
    app.answer('DELETE /pet-album/photos', () => new Error('offline'))
    await deleteIt()
    expect({ place: place(), 删除成功: app.sees('删除成功') }).toEqual({ place: '第 29 张，共 30 张', 删除成功: false })
    app.answer('DELETE /pet-album/photos', (_, own) => own())
    await app.tap('确认删除')
    await app.wait(400)
    expect({ place: place(), ...app.seen('删除成功', '确认删除') }).toEqual({
      place: '第 29 张，共 29 张',
      删除成功: true,
      确认删除: false,
    })
    await deleteIt()
    expect(place()).toBe('第 28 张，共 28 张')
    expect(app.requests('DELETE', '/pet-album/photos').map(({ body }) => body)).toEqual([28, 28, 29].map(index => ({ ids: [ids[index]] })))
  })

  it('is the one that the user has leafed to that is deleted or published, among those of its pet', async () => {
    const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
    await app.tap('小灰 18')
    const { usePetAlbumStore } = await import('@/stores/pet-album')
    const photos = [...usePetAlbumStore().getTabState('1006').items]
    await app.go(`/pages/pet/album-preview?id=${photos[3]!.id}&tab=1006`)
    await app.swipe('第 4 张，共 18 张', -200)
    await app.wait(400)
    await app.tap('删除照片')
    await app.tap('确认删除')
    expect(app.requests('DELETE', '/pet-album/photos').map(({ body }) => body)).toEqual([{ ids: [photos[4]!.id] }])
    await app.tap('写成分享')
    expect(await publish(app)).toMatchObject({ images: [photos[5]!.image_url], pet_id: 1006 })
  })

  it('leads back when it cannot be read', async () => {
    const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
    await app.go('/pages/pet/album-preview?id=1&tab=all')
    await app.wait(500)
    expect(app.route()).toBe('pages/pet/album')
  })

  it('stays the one that is shown, and deleted, while others arrive', async () => {
    const { app, album, ids, deleteIt, place } = await view(1)
    album.mergeCreatedPhotos([{ id: 90_001, image_url: 'new', create_time: new Date().toISOString() }])
    await app.settle()
    expect(place()).toBe('第 3 张，共 31 张')
    await deleteIt()
    expect(app.requests('DELETE', '/pet-album/photos')[0]?.body).toEqual({ ids: [ids[1]] })
  })

  it('is read alone when the album has not loaded it, and leads back there', async () => {
    const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album-preview?id=20064&tab=all' })
    expect(app.text()).toMatch(/\d{4}年\d\d月\d\d日 · \d\d:\d\d/)
    await app.tap('删除照片')
    await app.tap('确认删除')
    expect({ route: app.route(), '全部 63': app.sees('全部 63') }).toEqual({ route: 'pages/pet/album', '全部 63': true })
  })
})
