import { computed, ref } from 'vue'

import { log } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { usePhotoPicker } from '@/utils/device/photo-picker'
import { fieldsOf } from '@/utils/record'

import { SESSION_CHANGED } from './session'

/** A photo of a form, from the moment it was picked. */
export interface FormPhoto {
  /** What the phone shows: a local path, or the address of a photo that was there before. */
  src: string
  /** Its address, once it is stored. */
  url?: string
}

interface Options {
  most: number
  /** Stores one photo, as `uploadPetImage` does. */
  upload(filePath: string): Promise<{ url: string }>
  /** Stores photos as soon as they are picked; when one of them fails, none of that pick stays. Else `uploadAll` stores them when the form is saved. */
  atOnce?: boolean
  full?: string
  failed?: string
}

/** The photos of a form: picked, taken away and stored. `PhotoField` shows them. */
export function usePhotos({ most, upload, atOnce = false, full = `最多选择${most}张照片`, failed = '上传失败' }: Options) {
  const photos = ref<FormPhoto[]>([])
  const uploading = ref(false)
  const { preparing, pick, arrived } = usePhotoPicker()
  let running: Promise<number> | undefined
  const urls = computed(() => photos.value.map(({ url }) => url).filter(url => url !== undefined))

  async function add() {
    if (uploading.value || preparing.value) return
    const free = most - photos.value.length
    if (free <= 0) return void showAppToast({ title: full, type: 'warning' })
    const before = photos.value
    await pick(free, paths => {
      // The form has begun anew meanwhile.
      if (photos.value !== before) return
      photos.value.push(...paths.map((src): FormPhoto => ({ src })))
      if (atOnce) void storeNow(paths)
    })
  }

  async function storeNow(paths: string[]) {
    // Those that a session's end has stopped are stored on saving.
    if (!(await uploadAll().catch(() => 0))) return
    photos.value = photos.value.filter(({ src }) => !paths.includes(src))
    void showAppToast({ title: failed, type: 'error' })
  }

  /** Stores what isn't yet, also what is still being prepared, and answers how many failed. */
  function uploadAll(): Promise<number> {
    running ??= storeAll().finally(() => (running = undefined))
    return running
  }

  async function storeAll(): Promise<number> {
    if (preparing.value && !atOnce) await arrived()
    if (photos.value.every(({ url }) => url)) return 0
    uploading.value = true
    try {
      return await storeWaiting()
    } finally {
      uploading.value = false
    }
  }

  async function storeWaiting(): Promise<number> {
    let failures = 0
    async function store(photo: FormPhoto) {
      try {
        photo.url = (await upload(photo.src)).url
      } catch (error) {
        if (fieldsOf(error).code === SESSION_CHANGED) throw error
        log.error('a photo of a form could not be stored', error)
        failures += 1
      }
    }
    const waiting = photos.value.filter(({ url }) => !url)
    // One after another leaves a phone's connection to whoever still fills in the form. On saving they wait for the last one.
    if (atOnce) for (const photo of waiting) await store(photo)
    else await Promise.all(waiting.map(store))
    return failures
  }

  return {
    photos,
    /** The addresses of those that are stored, in order. */
    urls,
    /** Nothing can be saved yet, or it is being saved. */
    uploading: computed(() => uploading.value || (atOnce && preparing.value)),
    preparing,
    arrived,
    add,
    remove: (index: number) => void photos.value.splice(index, 1),
    uploadAll,
    /** For a form that begins with photos. */
    begin: (addresses: string[]) => (photos.value = addresses.map(url => ({ src: url, url }))),
  }
}
