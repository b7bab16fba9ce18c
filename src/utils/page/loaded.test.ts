import { expect, it } from 'vitest'
import { defineComponent, h } from 'vue'

import { navigateBack, navigateTo } from '@/phone'

import { showPage } from '../../../test/show-page'
import { useLoaded } from './loaded'

/** A page whose answers the test gives, in any order. */
async function open() {
  const asked: { answer(value: string): void; fail(): void }[] = []
  const failures: unknown[] = []
  let loaded!: ReturnType<typeof useLoaded<string>>
  const page = defineComponent(() => {
    const load = () => new Promise<string>((answer, reject) => asked.push({ answer, fail: () => reject(new Error('offline')) }))
    loaded = useLoaded(load, error => failures.push(error))
    return () => h('p', loaded.value.value)
  })
  const { wait, text } = await showPage(
    defineComponent(() => () => h('p', '前一页')),
    page,
  )
  await navigateTo('/pages/next')
  return { ...loaded, asked, failures, wait, text }
}

it('asks once more when the page has changed what it shows while it loaded', async () => {
  const { value, reload, asked, wait, text } = await open()
  void reload()
  value.value = '改过的'
  asked[0]!.answer('旧的')
  await wait()
  expect([asked.length, text()]).toEqual([2, '改过的'])
  asked[1]!.answer('新的')
  await wait()
  expect([asked.length, text()]).toEqual([2, '新的'])
})

it('tells nobody of a failure once its page is gone', async () => {
  const { reload, asked, failures, wait } = await open()
  void reload()
  await navigateBack()
  asked[0]!.fail()
  await wait()
  expect(failures).toEqual([])
})
