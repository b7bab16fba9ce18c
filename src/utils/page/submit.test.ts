import { expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'

import AppFeedbackHost from '@/components/shell/AppFeedbackHost.vue'
import { navigateTo } from '@/phone'
import { createRequestError } from '@/utils/api/backend'

import { showPage } from '../../../test/show-page'
import { useSubmit } from './submit'

type Options = Parameters<typeof useSubmit<[], string>>[1]

/** A page whose button sends; the test gives the answers. */
async function showForm(options: Options) {
  const sent: { resolve(answer: string): void; reject(error: Error): void }[] = []
  const followed: string[] = []
  const page = defineComponent(() => {
    const send = () => new Promise<string>((resolve, reject) => sent.push({ resolve, reject }))
    const { run, busy } = useSubmit(send, { follow: answer => followed.push(`follow ${answer}`), ...options })
    return () => [h('button', { onClick: run }, '保存'), busy.value ? '发送中' : '', h(AppFeedbackHost)]
  })
  const next = defineComponent(() => () => h('p', '下一页'))
  return { ...(await showPage(page, next)), sent, followed }
}

it('sends once however often it is tapped, until the page has left', async () => {
  const left: string[] = []
  const { tap, wait, text, sent, followed } = await showForm({ done: '保存成功', leave: answer => left.push(answer), after: 1000 })
  await tap('保存')
  await tap('保存')
  expect(text()).toContain('发送中')
  sent[0]!.resolve('好')
  await wait()
  expect({ text: text(), followed }).toEqual({ text: expect.stringContaining('保存成功'), followed: ['follow 好'] })
  await tap('保存')
  await wait(1000)
  expect({ sent: sent.length, left }).toEqual({ sent: 1, left: ['好'] })
})

it('is free again when the way out fails, and then tries only the way', async () => {
  let online = false
  const ways: boolean[] = []
  async function leave() {
    ways.push(online)
    if (!online) throw new Error('the next page could not be fetched')
  }
  const { tap, wait, sent } = await showForm({ leave })
  await tap('保存')
  sent[0]!.resolve('好')
  await wait(600)
  online = true
  await tap('保存')
  await tap('保存')
  expect({ sent: sent.length, ways }).toEqual({ sent: 1, ways: [false, true] })
})

it('leaves no page that has been left, but tells the others', async () => {
  const left: string[] = []
  const { tap, wait, text, sent, followed } = await showForm({ leave: answer => left.push(answer) })
  await tap('保存')
  await navigateTo('/pages/next')
  sent[0]!.resolve('好')
  await wait(2000)
  expect({ text: text(), left, followed }).toEqual({ text: '下一页', left: [], followed: ['follow 好'] })
})

it('asks first, tells of a failure that nobody has told, reads anew after a refusal, and can try again', async () => {
  const refused = vi.fn()
  const { tap, wait, text, sent } = await showForm({ ask: () => ({ content: '真的吗？' }), failed: '没有成功', refused })
  await tap('保存')
  await tap('取消')
  await wait(300)
  expect(sent).toHaveLength(0)

  for (const [handled, told, statusCode, reads] of [
    [true, false, 500, 0],
    [false, true, 409, 1],
  ] as const) {
    await tap('保存')
    await tap('确定')
    await wait(300)
    sent.at(-1)!.reject(createRequestError('断网了', { handled, statusCode }))
    await wait()
    expect([text()?.includes('没有成功'), refused.mock.calls.length]).toEqual([told, reads])
  }
  expect(sent).toHaveLength(2)
})
