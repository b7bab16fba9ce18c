import { onBeforeUnmount, reactive, toRaw, watch, type Ref } from 'vue'

import { log, phone, whileOnTop, type ChatMessage } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { fieldsOf } from '@/utils/record'

const isWebAddress = (url: string) => /^https?:\/\//i.test(url)
const storedUrl = ({ body }: ChatMessage) => String(fieldsOf(body).url ?? '')

/** Where the pictures of a thread are. Stored files have an address only for a while. */
export function useMessageImages(messages: Readonly<Ref<ChatMessage[]>>) {
  /** By the message; an empty address stands for a picture that is gone. */
  const addresses = reactive(new Map<string, string>())

  const isExpired = ({ unique_id: id }: ChatMessage) => addresses.get(id) === ''
  const images = () => messages.value.filter(message => toRaw(message).type === 'image')

  async function resolve(message: ChatMessage): Promise<string> {
    const { unique_id: id } = message
    const url = storedUrl(message)
    const known = addresses.get(id) ?? (isWebAddress(url) ? url : undefined)
    if (known !== undefined) return known
    try {
      if (!url) throw new Error('the message names no picture')
      addresses.set(id, await phone.chat.tempFileUrl(url))
    } catch (error) {
      log.warn('a picture of the chat is gone', error)
      addresses.set(id, '')
    }
    return addresses.get(id)!
  }

  watch(
    () => messages.value.length,
    () => void images().map(resolve),
    { immediate: true },
  )
  // A picture that couldn't be loaded without a connection isn't gone.
  const stop = phone.network.onChange(type => {
    if (type === 'none') return
    for (const [id, address] of addresses) if (!address) addresses.delete(id)
    void images().map(resolve)
  })
  onBeforeUnmount(stop)

  return {
    isExpired,
    addressOf: (message: ChatMessage) => addresses.get(message.unique_id) ?? (isWebAddress(storedUrl(message)) ? storedUrl(message) : ''),
    markExpired: ({ unique_id: id }: ChatMessage) => void addresses.set(id, ''),

    async preview(message: ChatMessage) {
      const shown = images().filter(image => !isExpired(image))
      if (!shown.length) return
      const urls = await whileOnTop(Promise.all(shown.map(resolve)))
      if (!urls) return
      const current = urls[shown.indexOf(message)]
      const there = urls.filter(Boolean)
      if (!there.length) return void showAppToast({ title: '图片已过期', type: 'error' })
      await phone.images.preview({ urls: there, current: current || there[0] })
    },
  }
}
