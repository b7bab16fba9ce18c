import type { Ref } from 'vue'

import { apiClient } from '@/utils/api/client'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

import type { CommunityPostPayload } from './records'

interface SavedPost {
  post?: { id?: number }
  diary?: { id?: number }
}
interface Saved {
  id: number | null
  payload: CommunityPostPayload
  /** How many photos could not be stored. */
  missing: number
}
interface Form {
  photos: { photos: Ref<unknown[]>; uploadImages(): Promise<string[]> }
  isComplete(images: number): boolean
  /** The post that is changed; none while a new one is written. */
  edited: Ref<number | null>
}
interface Then {
  follow(saved: Saved): void
  leave?(saved: Saved): unknown
  after?: number
}

/** Saves a new post, a changed one, or a diary entry: a new one that only its author may see. */
export function useSavePost({ photos, isComplete, edited }: Form, buildPayload: (images: string[]) => CommunityPostPayload, then: Then) {
  async function send(payload: CommunityPostPayload) {
    const { title, content, images, pet_id, visibility } = payload
    const id = edited.value
    if (id) return (await apiClient.put<SavedPost>(apiPath`/community/posts/${id}`, payload, true))?.post?.id ?? id
    if (visibility === 'public') return (await apiClient.post<SavedPost>('/community/posts', payload, true))?.post?.id
    return (await apiClient.post<SavedPost>('/diaries', { title, content, images, pet_id }, true))?.diary?.id
  }

  async function save(): Promise<Saved> {
    const images = await photos.uploadImages()
    if (!isComplete(images.length)) throw new Error('none of the photos could be stored, and there is nothing else to send')
    const payload = buildPayload(images)
    const missing = photos.photos.value.length - images.length
    return { id: (await send(payload)) ?? null, payload, missing }
  }

  return useSubmit(save, {
    done({ payload, missing }) {
      const isPrivate = payload.visibility === 'private'
      const told = edited.value ? '更新成功，审核通过后其他人可见' : isPrivate ? '日记已保存' : '发布成功，审核通过后其他人可见'
      return missing ? `${told}，${missing}张照片上传失败` : told
    },
    failed: '发布失败，请稍后重试',
    logged: '发布养宠分享失败:',
    ...then,
  })
}
