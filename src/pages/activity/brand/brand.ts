import { computed, ref } from 'vue'

import { onLoad, onShow } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import type { CommentItem, CommentsAnswer, CommentSectionHost, RepliesAnswer } from '@/utils/community/comments'
import { showAppToast } from '@/utils/device/feedback'
import {
  clampRating,
  emitFoodBrandRatingUpdated,
  readRatingSkippedBrandIds,
  unlockFoodBrandRating,
  type FoodBrand,
  type FoodBrandRating,
} from '@/utils/discover/food-brands'
import { errorText } from '@/utils/errors'
import { useLoaded } from '@/utils/page/loaded'
import { mayAct, onNewViewer } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { apiPath, safeDecode } from '@/utils/paths'
import { switchTo } from '@/utils/switch-to'

import { useFailureText } from './failure'

export interface RatingDraft {
  rating: number
  content: string
  is_anonymous: boolean
}

/** One brand of pet food: what it is, what people say, and the user's own rating. */
export function useFoodBrand(refreshComments: () => unknown) {
  const brandId = ref('')
  const skipped = ref<string[]>([])
  const sheetOpen = ref(false)
  const draft = ref<RatingDraft>({ rating: 0, content: '', is_anonymous: false })
  const { failure, noteFailure } = useFailureText()

  const {
    value: brand,
    state,
    reload,
  } = useLoaded(async () => {
    const answer = await apiClient.get<{ brand?: FoodBrand } | undefined>(apiPath`/pet-food-brands/${brandId.value}`)
    return answer?.brand ?? { id: '' }
  }, noteFailure)

  const own = computed(() => {
    const rating = useAuthStore().userInfo ? brand.value?.user_rating : undefined
    const score = clampRating(rating?.rating)
    return rating && score !== null ? { ...rating, rating: score, content: rating.content?.trim() ?? '' } : undefined
  })
  const unlocked = computed(() => Boolean(own.value) || skipped.value.includes(brandId.value))

  onLoad(({ id, brandId: other }) => {
    brandId.value = safeDecode(id) || safeDecode(other)
    if (brandId.value) void reload()
  })
  onShow(() => (skipped.value = readRatingSkippedBrandIds()))
  onNewViewer(() => brandId.value && reload())

  function unlock() {
    unlockFoodBrandRating(brandId.value)
    // Here it shows also when the phone could not keep it.
    skipped.value = [...skipped.value, brandId.value]
  }

  const comments: CommentSectionHost = {
    loadComments: ({ page, limit }) => apiClient.get<CommentsAnswer>(apiPath`/pet-food-brands/${brandId.value}/comments`, { page, limit }),
    loadReplies: ({ id }, { page, limit }) =>
      apiClient.get<RepliesAnswer>(apiPath`/pet-food-brand-comments/${id}/replies`, { page, limit }),
    createComment: payload => apiClient.post<{ comment?: CommentItem }>(apiPath`/pet-food-brands/${brandId.value}/comments`, payload, true),
    toggleLike: ({ id, is_liked }) =>
      switchTo(
        !is_liked,
        () => apiClient.post<{ isLiked?: boolean } | undefined>(apiPath`/pet-food-brand-comments/${id}/like`, {}),
        answer => answer?.isLiked,
      ),
    async deleteComment({ id }) {
      const answer = await apiClient.del<{ deleted_count?: number; counted_count?: number }>(apiPath`/pet-food-brand-comments/${id}`)
      // The own rating went with its comment.
      if (String(id) === String(own.value?.comment_id)) void takeRating(undefined)
      return answer
    },
  }

  /** It stands here and on the pages below, also when the new average doesn't come. */
  async function takeRating(rating: FoodBrandRating | undefined) {
    brand.value = { ...brand.value!, user_rating: rating }
    await reload()
    emitFoodBrandRatingUpdated(brand.value)
    await refreshComments()
  }

  const inform = (title: string) => void showAppToast({ title, icon: 'none' })

  const { run: send, busy: submitting } = useSubmit(
    async () => {
      const { content, ...rating } = draft.value
      const given = { ...rating, content: content.trim() }
      await apiClient.post(apiPath`/pet-food-brands/${brandId.value}/comments`, given, true, { repeatable: true })
      return { given, wasRated: Boolean(own.value) }
    },
    {
      done: ({ wasRated }) => (wasRated ? '评分已更新' : '评分成功'),
      failed: error => errorText(error, '评分失败', ['message']),
      async follow({ given }) {
        unlock()
        sheetOpen.value = false
        await takeRating({ ...own.value, ...given })
      },
    },
  )

  return {
    brandId,
    brand,
    state,
    failure,
    reload,
    own,
    unlocked,
    comments,
    sheetOpen,
    draft,
    submitting,
    openSheet() {
      const { rating = 0, content = '', is_anonymous } = own.value ?? {}
      draft.value = { rating, content, is_anonymous: Boolean(is_anonymous) }
      sheetOpen.value = true
    },
    submit() {
      if (!sheetOpen.value || !mayAct('登录后再评分')) return
      if (!draft.value.rating) return inform('请先选择星级评分')
      if (!draft.value.content.trim()) return inform('简单写两句体验再提交吧')
      void send()
    },
    skip() {
      if (!brand.value?.id) return
      unlock()
      sheetOpen.value = false
      inform('已为你显示参考评分')
    },
  }
}

/** "1.2万 人评价" */
export function ratingCountText(total: number, rated: boolean): string {
  if (total >= 10_000) return `${(total / 10_000).toFixed(1)}万 人评价`
  return `${Math.max(total, Number(rated))} 人评价`
}
