import { computed, nextTick, ref, shallowRef } from 'vue'

import { bus, log, navigateTo, onShow, useBackEnds } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText, wasRefused } from '@/utils/errors'
import { useLoaded } from '@/utils/page/loaded'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { fieldsOf } from '@/utils/record'

import { fetchAdoptionConfig, fetchAdoptionPost } from '../calls'
import { isManualLocationComplete, usePlaceField } from '../place'
import type { AdoptionPost, AssuranceSnapshot } from '../post'
import { ensureUserInfoLocation, isVerified, refreshViewer } from '../viewer'
import {
  buildAnswersPayload,
  isMissing,
  noAnswer,
  parseQuestionOptions,
  resolveCachedAnswers,
  type Answers,
  type Question,
} from './answers'
import { keepApplication, readEarlierApplication } from './earlier'

/** The pet, the questions, the applicant, and where it is asked for their verification. */
export const STEPS = { pet: 1, questions: 2, applicant: 3, verification: 4 } as const

interface LoadedForm {
  post?: AdoptionPost
  questions: Question[]
  publishAssurance?: AssuranceSnapshot
}

const told = (title: string) => void showAppToast({ title, type: 'success' })

export function useApplyForm(postId: number) {
  const auth = useAuthStore()
  const step = ref<number>(STEPS.pet)
  const answers = ref<Answers>({})
  const intro = ref('')
  const place = usePlaceField()
  const earlier = shallowRef<ReturnType<typeof readEarlierApplication>>()
  const sent = ref(false)

  const { value: loaded, state, reload } = useLoaded(fetchForm, tellFailure)
  const post = computed(() => loaded.value?.post)
  const questions = computed(() => loaded.value?.questions ?? [])

  const needsVerification = computed(() => Boolean(post.value?.require_verified_applicants) && !isVerified(auth.userInfo))
  const steps = computed(() => (needsVerification.value ? STEPS.verification : STEPS.applicant))
  const assurance = computed((): AssuranceSnapshot => post.value?.assurance_snapshot ?? loaded.value?.publishAssurance ?? {})
  const earlierAnswers = computed(() => resolveCachedAnswers(questions.value, earlier.value?.answers))
  const isEarlierComplete = computed(() => !questions.value.some(question => isMissing(question, earlierAnswers.value)))

  requireSignIn(load, { once: true })

  function tellFailure(error: unknown) {
    log.error('the application form could not be loaded', error)
    void showAppToast({ title: '加载失败', type: 'error' })
  }

  async function fetchForm(): Promise<LoadedForm> {
    await ensureUserInfoLocation()
    try {
      const [found, config] = await Promise.all([fetchAdoptionPost(postId), fetchAdoptionConfig()])
      if (found?.require_verified_applicants) await refreshViewer()
      const asked = (config?.questions ?? []).map(question => ({ ...question, options: parseQuestionOptions(question) }))
      return { post: found, publishAssurance: config?.publishAssurance, questions: asked }
    } catch (error) {
      // A post that is gone doesn't come back with a better network.
      if (!wasRefused(error)) throw error
      tellFailure(error)
      return { questions: [] }
    }
  }

  async function load() {
    if (state.value === 'ready' || !(await reload())) return
    answers.value = Object.fromEntries(questions.value.map(question => [question.id, noAnswer(question)]))
    earlier.value = readEarlierApplication()
  }

  // Back from the verification the user goes on where they were.
  onShow(async () => {
    if (state.value !== 'ready' || sent.value) return
    if (post.value?.require_verified_applicants || step.value >= STEPS.verification) await refreshViewer()
    step.value = Math.min(step.value, steps.value)
  })

  useBackEnds(
    () => step.value > STEPS.pet && !sent.value,
    () => (step.value -= 1),
  )

  const application = () => ({ answers: buildAnswersPayload(questions.value, answers.value), intro: intro.value.trim() })

  const { run: send, busy: sending } = useSubmit(
    () => apiClient.post(apiPath`/adoption/posts/${postId}/intentions`, { ...application(), ...place.payload() }, true),
    {
      failed(error) {
        if (fieldsOf(error).code !== 'REAL_NAME_REQUIRED') return errorText(error, '提交失败')
        step.value = STEPS.verification
        return ''
      },
      logged: 'an application could not be sent',
      follow() {
        sent.value = true
        keepApplication({ ...application(), location: place.place.value })
        bus.emit('adoption:intention-submitted', { postId })
      },
    },
  )

  function submit() {
    if (needsVerification.value) step.value = STEPS.verification
    else if (place.missing.value) void showAppToast({ title: '请选择一个大致地区', type: 'warning' })
    else void send()
  }

  function bringEarlier() {
    const { intro: words = '', location } = earlier.value ?? {}
    answers.value = { ...earlierAnswers.value }
    intro.value = words
    if (location && isManualLocationComplete(location)) place.place.value = location
  }

  return {
    step,
    steps,
    state,
    post,
    questions,
    answers,
    intro,
    place,
    earlier,
    isEarlierComplete,
    assurance,
    sent,
    sending,
    load,

    /** The main button: what it says, and whether it may be pressed. */
    next: computed(() => {
      if (step.value === STEPS.pet) return { text: '确认，继续申请', enabled: post.value !== undefined }
      if (step.value === STEPS.questions)
        return { text: '下一步', again: 'soon', enabled: !questions.value.some(question => isMissing(question, answers.value)) }
      if (step.value === STEPS.verification) return { text: assurance.value.ctaText || '去完成实名核验', enabled: true }
      if (needsVerification.value) return { text: '下一步', again: 'soon', enabled: !place.missing.value }
      return { text: '提交领养申请', enabled: !place.missing.value }
    }),

    goOn() {
      if (step.value < STEPS.applicant) step.value += 1
      else if (step.value === STEPS.applicant) submit()
      else void navigateTo('/pages/verification/index')
    },

    /** The earlier answers, to be looked through one by one. */
    reviewEarlier() {
      bringEarlier()
      if (isEarlierComplete.value) told('已带入上次内容')
    },

    /** As far as the earlier answers lead, up to the application itself. */
    async sendEarlier() {
      bringEarlier()
      if (!isEarlierComplete.value) return told('已带入上次内容，请继续补填必填项')
      step.value = !place.missing.value && needsVerification.value ? STEPS.verification : STEPS.applicant
      if (place.missing.value) return told('已带入内容，请补充所在地区')
      if (needsVerification.value) return told('已带入内容，请先完成实名认证')
      await nextTick()
      submit()
    },
  }
}
