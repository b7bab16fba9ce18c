import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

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
  expect([app.sees('全部 66'), app.sees('1 张照片上传失败'), app.sees('已保存到相册')]).toEqual([true, true, false])
  await app.tap('重新上传')
  await app.wait(400)
  expect([app.sees('全部 67'), app.sees('上传失败')]).toEqual([true, false])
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
})

it('passes over no photo after some were deleted', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/album' })
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  const album = usePetAlbumStore()
  const first = album.getTabState('all').items.slice(0, 10)
  await (await import('@/utils/api-client')).apiClient.del('/pet-album/photos', { ids: first.map(({ id }) => id) })
  album.removePhotos(first.map(({ id }) => id))
  while (album.hasMore('all')) await album.loadMoreTab('all')
  expect(album.getTabState('all').items).toHaveLength(54)
  expect(app.sees('全部 54')).toBe(true)
})

it('asks a guest to sign in once, then leaves', async () => {
  const app = await startApp({ open: '/pages/pet/album' })
  expect(app.route()).toBe('pages/login/index')
  await app.back()
  expect(app.route()).toBe('pages/index/index')
})
