import { ref } from 'vue'

import { showAppToast } from '@/utils/device/feedback'

import { createEmptyPoll, LEAST_OPTIONS, MOST_OPTIONS, type PollDraft } from './poll'

const warn = (title: string) => void showAppToast({ title, type: 'warning' })

/** The poll of a form, with two to six options. */
export function usePollForm(canEditPoll: () => boolean) {
  const poll = ref<PollDraft | null>(null)

  return {
    poll,
    addPoll: () => (poll.value = createEmptyPoll()),
    removePoll: () => (poll.value = null),

    addPollOption() {
      if (!poll.value || !canEditPoll()) return
      if (poll.value.options.length >= MOST_OPTIONS) return warn(`最多添加${MOST_OPTIONS}个选项`)
      poll.value.options.push({ text: '' })
    },

    removePollOption(index: number) {
      if (!poll.value || !canEditPoll()) return
      if (poll.value.options.length <= LEAST_OPTIONS) return warn(`至少保留${LEAST_OPTIONS}个选项`)
      poll.value.options.splice(index, 1)
    },
  }
}
