import { expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'

import AppFeedbackHost from '@/components/shell/AppFeedbackHost.vue'
import { chooseImageWithPermission } from '@/utils/device/camera'

import { showPage } from '../../../test/show-page'
import { usePhotos } from './photos'

vi.mock('@/utils/device/camera')
const choose = vi.mocked(chooseImageWithPermission)

/** A form's photos; the user picks those that the test names. */
async function open({ atOnce = false } = {}) {
  choose.mockReset()
  const broken = new Set<string>()
  const upload = vi.fn(async (path: string) => {
    if (broken.has(path)) throw new Error('offline')
    return { url: `/uploads/${path}` }
  })
  const form = usePhotos({ most: 3, upload, atOnce })
  const { text, wait } = await showPage(defineComponent(() => () => h(AppFeedbackHost)))
  return {
    ...form,
    broken,
    upload,
    text,
    shown: () => form.photos.value.map(({ src }) => src),
    async pick(...tempFilePaths: string[]) {
      choose.mockResolvedValueOnce({ tempFilePaths } as Awaited<ReturnType<typeof chooseImageWithPermission>>)
      await form.add()
      await wait()
    },
  }
}

it('takes no more photos than fit', async () => {
  const { pick, shown, remove, text } = await open()
  await pick('a', 'b')
  await pick('c', 'd')
  expect(shown()).toEqual(['a', 'b', 'c'])
  expect(choose.mock.lastCall?.[0]).toMatchObject({ count: 1 })
  await pick('e')
  expect({ asked: choose.mock.calls.length, text: text() }).toEqual({ asked: 2, text: '!最多选择3张照片' })
  remove(1)
  expect(shown()).toEqual(['a', 'c'])
})

it('says that chosen photos are on their way, and drops them when the form begins anew meanwhile', async () => {
  const { add, begin, preparing, shown } = await open()
  let arrive = () => {}
  choose.mockImplementationOnce(options => {
    options.onChosen?.()
    return new Promise(resolve => (arrive = () => resolve({ tempFilePaths: ['a'] })))
  })
  const adding = add()
  await add()
  expect([choose.mock.calls.length, preparing.value]).toEqual([1, true])
  begin([])
  arrive()
  await adding
  expect([shown(), preparing.value]).toEqual([[], false])
})

it('stores on saving what is not stored yet, and says how many failed', async () => {
  const { begin, pick, broken, uploadAll, upload, urls } = await open()
  begin(['/uploads/old'])
  await pick('a', 'b')
  broken.add('a')
  const saving = uploadAll()
  expect(upload, 'nobody waits for one photo after another').toHaveBeenCalledTimes(2)
  expect({ failures: await saving, urls: urls.value }).toEqual({ failures: 1, urls: ['/uploads/old', '/uploads/b'] })
  broken.clear()
  expect({ failures: await uploadAll(), urls: urls.value }).toEqual({ failures: 0, urls: ['/uploads/old', '/uploads/a', '/uploads/b'] })
  expect(upload.mock.calls.flat()).toEqual(['a', 'b', 'a'])
})

it('keeps nothing of a pick that fails when photos are stored at once', async () => {
  const { pick, broken, shown, text } = await open({ atOnce: true })
  await pick('a')
  broken.add('c')
  await pick('b', 'c')
  expect({ shown: shown(), text: text() }).toEqual({ shown: ['a'], text: expect.stringContaining('上传失败') })
})

it('stores also a photo that arrives while its form is saved', async () => {
  const { add, uploadAll, urls } = await open()
  let arrive = () => {}
  choose.mockImplementationOnce(options => {
    options.onChosen?.()
    return new Promise(resolve => (arrive = () => resolve({ tempFilePaths: ['a'] })))
  })
  void add()
  const saving = uploadAll()
  arrive()
  expect({ failures: await saving, urls: urls.value }).toEqual({ failures: 0, urls: ['/uploads/a'] })
})

it('keeps the photos that the end of a session has stopped until its user is back', async () => {
  const { pick, upload, uploadAll, urls, shown, text } = await open({ atOnce: true })
  upload.mockRejectedValueOnce({ code: 'SESSION_CHANGED' })
  await pick('a', 'b')
  expect({ shown: shown(), text: text() }).toEqual({ shown: ['a', 'b'], text: '' })
  await uploadAll()
  expect(urls.value).toEqual(['/uploads/a', '/uploads/b'])
})
