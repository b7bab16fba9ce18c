import { computed, reactive, ref, shallowRef, watch } from 'vue'

import { log, now } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { unitsToPx } from '@/utils/device/system'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { fieldsOf } from '@/utils/record'

export interface CaptchaPuzzle {
  captchaId: string
  bgImage: string
  pieceImage: string
  /** Sizes and places are in pixels of the puzzle. */
  bgWidth: number
  pieceSize: number
  pieceY: number
}

/** A finger on the knob, or an arrow key that stands in for one. */
interface Slide {
  touches: Iterable<Pick<Touch, 'clientX' | 'clientY'>>
}

/** How far the finger is from where it came down, to the right and down, and since how many ms. */
type TrailPoint = [x: number, y: number, ms: number]

const MOST_POINTS = 400
const SHORTEST_SLIDE = 10
/** How far one press of an arrow key moves the knob, in px. */
const KEY_STEP = 4
const SHAKE_TIME = 450

interface Options {
  scene: () => string
  isOpen: () => boolean
  passed(captchaToken: string): void
}

export function useSliderCaptcha({ scene, isOpen, passed }: Options) {
  const sizes = {
    stageWidth: unitsToPx(670),
    stageHeight: unitsToPx(335),
    trackWidth: unitsToPx(670),
    knobWidth: unitsToPx(80),
    gap: unitsToPx(8),
  }
  const knobTravel = Math.max(0, sizes.trackWidth - sizes.knobWidth - 2 * sizes.gap)

  const puzzle = shallowRef<CaptchaPuzzle>()
  const loading = ref(false)
  const loadError = ref(false)
  const verifying = ref(false)
  const shaking = ref(false)
  const status = ref('')
  const knobX = ref(0)

  let trail: TrailPoint[] = []
  let drag: { x: number; y: number; at: number; knobX: number } | undefined
  /** An answer about an earlier opening no longer counts. */
  const openings = latestRun()
  let isCurrent = openings.begin()

  const scale = computed(() => (puzzle.value && sizes.stageWidth ? sizes.stageWidth / puzzle.value.bgWidth : 1))
  const piece = computed(() => {
    const size = (puzzle.value?.pieceSize ?? 0) * scale.value
    const left = knobTravel ? (knobX.value * (sizes.stageWidth - size)) / knobTravel : 0
    return { size, left, top: (puzzle.value?.pieceY ?? 0) * scale.value }
  })

  watch(isOpen, open => {
    isCurrent = openings.begin()
    verifying.value = false
    if (open) void loadPuzzle()
  })

  /** A message given along stays while and after the puzzle loads. */
  async function loadPuzzle(message = '') {
    if (loading.value) return
    loading.value = true
    loadError.value = false
    puzzle.value = undefined
    status.value = message
    resetSlider()
    try {
      puzzle.value = await apiClient.post<CaptchaPuzzle>('/captcha/generate', { scene: scene() }, false, { silentError: true })
    } catch (error) {
      log.error('the captcha could not be loaded', error)
      loadError.value = true
      status.value = errorText(error, '加载失败，请重试')
    } finally {
      loading.value = false
    }
  }

  function resetSlider() {
    knobX.value = 0
    trail = []
    drag = undefined
  }

  function beginDrag({ touches: [finger] }: Slide) {
    if (!finger || verifying.value || loading.value || !puzzle.value) return
    drag = { x: finger.clientX, y: finger.clientY, at: now(), knobX: knobX.value }
    trail = [[0, 0, 0]]
  }

  function moveDrag({ touches: [finger] }: Slide) {
    if (!drag || !finger) return
    const [right, down] = [finger.clientX - drag.x, finger.clientY - drag.y]
    knobX.value = Math.min(Math.max(0, drag.knobX + right), knobTravel)
    if (trail.length < MOST_POINTS) trail.push([Math.round(right), Math.round(down), Math.round(now() - drag.at)])
  }

  function endDrag() {
    if (!drag) return
    drag = undefined
    if (knobX.value < SHORTEST_SLIDE) knobX.value = 0
    else void submit()
  }

  function slideByKey(right: number) {
    const [clientX, clientY] = [knobX.value, 0]
    if (!drag) beginDrag({ touches: [{ clientX, clientY }] })
    moveDrag({ touches: [{ clientX: clientX + right * KEY_STEP, clientY }] })
  }

  async function submit() {
    if (!puzzle.value || verifying.value) return
    const isAsked = isCurrent
    verifying.value = true
    status.value = ''
    const answer = { captchaId: puzzle.value.captchaId, x: Math.round(piece.value.left / scale.value), trail }
    try {
      const { captchaToken } = await apiClient.post<{ captchaToken: string }>('/captcha/verify', answer, false, { silentError: true })
      if (isAsked()) passed(captchaToken)
    } catch (error) {
      if (isAsked()) handleFailure(error)
    } finally {
      if (isAsked()) verifying.value = false
    }
  }

  function handleFailure(error: unknown) {
    log.warn('the captcha was not passed', error)
    shaking.value = true
    setTimeout(() => (shaking.value = false), SHAKE_TIME)
    const { code, data } = fieldsOf(error)
    if (code !== 'CAPTCHA_FAILED' || !(Number(fieldsOf(data).attemptsLeft) > 0)) {
      return void loadPuzzle(errorText(error, '验证已刷新，请重新拖动'))
    }
    status.value = '未对准缺口，请重试'
    resetSlider()
  }

  return reactive({
    sizes,
    puzzle,
    loading,
    loadError,
    verifying,
    shaking,
    status,
    knobX,
    knobTravel,
    piece,
    loadPuzzle,
    beginDrag,
    moveDrag,
    endDrag,
    slideByKey,
  })
}
