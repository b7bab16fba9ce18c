import { computed, nextTick, ref, shallowRef } from 'vue'

import type { DialogAction } from '@/components/ui/DialogButtons.vue'
import { drawn, failure, log } from '@/phone'
import { DANGER_WORDS_PATTERN, type FeedbackRequest, type NormalActionSheet, type NormalModal } from '@/utils/device/feedback'

type DialogRequest = Extract<FeedbackRequest, { type: 'modal' | 'actionSheet' }>

const CLOSE_TIME = 300
const REQUIRED = '内容不能为空'

function cancelRequest(request: DialogRequest) {
  if (request.type === 'modal') request.resolve({ confirm: false, cancel: true, errMsg: 'showModal:ok' })
  else request.reject(failure('showActionSheet:fail cancel'))
}

/** The modals and action sheets of a page: one at a time, in the order they were asked for. */
export function useDialogs() {
  let dialogQueue: DialogRequest[] = []
  /** The one in the view, also while it closes. */
  const shown = shallowRef<DialogRequest>()
  const open = ref(false)
  let closing: { timer: ReturnType<typeof setTimeout>; answer(): void } | undefined

  const inputValue = ref('')
  const inputTouched = ref(false)

  const modal = computed<NormalModal | undefined>(() => (shown.value?.type === 'modal' ? shown.value.options : undefined))
  const sheet = computed<NormalActionSheet | undefined>(() => (shown.value?.type === 'actionSheet' ? shown.value.options : undefined))

  function ask(request: DialogRequest) {
    dialogQueue.push(request)
    void showNextDialog()
  }

  async function showNextDialog() {
    if (shown.value) return
    const next = dialogQueue.shift()
    if (!next) return
    shown.value = next
    inputValue.value = next.type === 'modal' && next.options.editable ? (next.options.value ?? next.options.inputValue ?? '') : ''
    inputTouched.value = false
    await drawn()
    open.value = shown.value === next
  }

  /** A dialog is finished once: what is tapped while it closes counts for nothing. */
  function finishDialog(settle: (request: DialogRequest) => void) {
    const request = shown.value
    if (!request || !open.value) return
    open.value = false
    const answer = () => {
      closing = undefined
      shown.value = undefined
      settle(request)
    }
    const timer = setTimeout(() => {
      answer()
      void nextTick(showNextDialog)
    }, CLOSE_TIME)
    closing = { timer, answer }
  }

  const inputError = computed(() => {
    if (!modal.value?.editable) return ''
    const { validate, required, requiredMessage } = modal.value
    if (validate) return validate(inputValue.value) ?? ''
    return required && !inputValue.value.trim() ? requiredMessage || REQUIRED : ''
  })
  const showsInputError = computed(() => inputTouched.value && inputError.value !== '')
  const inputHint = computed(() => (showsInputError.value ? inputError.value : (modal.value?.editable && modal.value.hint) || ''))
  const confirmDisabled = computed(() => Boolean(modal.value?.confirmDisabled) || inputError.value !== '')

  function confirmModal() {
    if (!modal.value || !open.value) return
    if (confirmDisabled.value) {
      inputTouched.value = true
      return
    }
    const { editable, onConfirmImmediate } = modal.value
    try {
      onConfirmImmediate?.()
    } catch (error) {
      log.warn('app feedback immediate confirm action failed', error)
    }
    const content = editable ? { content: inputValue.value } : {}
    finishDialog(({ resolve }) => resolve({ confirm: true, cancel: false, ...content, errMsg: 'showModal:ok' }))
  }

  const cancelDialog = () => finishDialog(cancelRequest)

  function handleScrimClick() {
    if (!modal.value || (modal.value.dismissable && !modal.value.danger)) cancelDialog()
  }

  /** Going back does what the cancel button would, even where a tap beside the dialog does nothing. */
  function handleBack() {
    if (!modal.value || modal.value.showCancel || modal.value.dismissable) cancelDialog()
  }

  const modalActions = computed((): DialogAction[] => {
    if (!modal.value) return []
    const { showCancel, cancelText, cancelColor, confirmText, confirmColor, danger } = modal.value
    const cancel: DialogAction = { key: 'cancel', text: cancelText, type: 'cancel', color: cancelColor }
    const confirm: DialogAction = {
      key: 'confirm',
      text: confirmText,
      type: danger ? 'danger' : 'primary',
      disabled: confirmDisabled.value,
      color: confirmColor,
    }
    return showCancel ? [cancel, confirm] : [confirm]
  })

  const sheetItems = computed(() => {
    const { itemList = [], dangerIndexes = [], itemColor } = sheet.value ?? {}
    return itemList.map((text, index) => {
      const danger = dangerIndexes.includes(index) || DANGER_WORDS_PATTERN.test(text)
      return { text, danger, color: danger ? undefined : itemColor }
    })
  })

  const selectAction = (tapIndex: number) => finishDialog(({ resolve }) => resolve({ tapIndex, errMsg: 'showActionSheet:ok' }))

  /** Nobody can answer any more: a choice that was made counts, everything else is cancelled. */
  function dispose() {
    const waiting = dialogQueue
    dialogQueue = []
    if (closing) {
      clearTimeout(closing.timer)
      closing.answer()
    } else if (shown.value) {
      waiting.unshift(shown.value)
    }
    shown.value = undefined
    open.value = false
    for (const request of waiting) cancelRequest(request)
  }

  return {
    ask,
    dispose,
    shown,
    open,
    handleScrimClick,
    handleBack,
    cancelDialog,
    modal,
    modalActions,
    confirmModal,
    inputValue,
    inputTouched,
    inputHint,
    showsInputError,
    sheet,
    sheetItems,
    selectAction,
  }
}
