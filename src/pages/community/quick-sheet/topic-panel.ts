import { computed, onBeforeUnmount, ref } from 'vue'

import { now, phone } from '@/phone'
import { useCommunityStore } from '@/stores/community'
import { getWindowMetrics } from '@/utils/device/system'

import { useTopicSuggestions } from '../post-form/topic-suggestions'
import type { TopicKeywordState } from '../topic-editor/components/CommunityTopicEditor.vue'

/** A tap on the panel comes after the editor has lost the focus. */
const BLUR_DELAY = 150
const TOUCH_HOLDS = 240
const KEYBOARD = 120

/** Topics to choose from while one is typed. */
export function useTopicPanel() {
  const store = useCommunityStore()
  const { keyword: topicKeyword, topicSuggestions, searching, search } = useTopicSuggestions()
  const showTopicPanel = ref(false)
  /** Put away while this topic was typed. */
  let dismissed = false
  let blurTimer: ReturnType<typeof setTimeout> | undefined
  let touchedAt = 0

  /** Some phones tell the height of the keyboard, others make the window smaller. */
  const keyboardOpen = ref(false)
  const { windowHeight: wholeWindow = 0 } = getWindowMetrics()
  const stopListening = phone.keyboard.onHeight(height => {
    keyboardOpen.value = height > 0 || wholeWindow - (getWindowMetrics().windowHeight ?? 0) > KEYBOARD
  })

  function closeTopicPanel() {
    dismissed = false
    showTopicPanel.value = false
    search('')
  }

  onBeforeUnmount(() => {
    clearTimeout(blurTimer)
    stopListening()
  })

  return {
    topicKeyword,
    searching,
    showTopicPanel,
    keyboardOpen,
    hotTopics: computed(() => store.hotTopicOptions),
    topicPanelOptions: computed(() => (topicKeyword.value ? topicSuggestions.value : store.hotTopicOptions)),
    closeTopicPanel,

    handleTopicKeywordChange({ keyword, active }: TopicKeywordState) {
      if (!active) return closeTopicPanel()
      showTopicPanel.value = !dismissed
      search(dismissed ? '' : keyword)
    },

    /** It stays away until another topic is begun. */
    handleTopicPanelClose() {
      closeTopicPanel()
      dismissed = true
    },

    handleEditorFocusChange(focused: boolean) {
      clearTimeout(blurTimer)
      if (focused) return
      blurTimer = setTimeout(() => now() - touchedAt >= TOUCH_HOLDS && closeTopicPanel(), BLUR_DELAY)
    },

    /** A finger on the panel keeps it open. */
    markTopicInteraction() {
      touchedAt = now()
      clearTimeout(blurTimer)
    },
  }
}
