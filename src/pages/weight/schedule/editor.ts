import { computed, reactive, ref } from 'vue'

import { bus, log, now, phone } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { goBack } from '@/utils/page/leave'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { fetchPets } from '@/utils/pet/pets'
import { fieldsOf } from '@/utils/record'

import type { RecordReminder, ReminderForm } from './reminders'
import { describePlan } from './plan-texts'
import { computeNextTriggerAt, parseReminderDate, sortReminderWeekdays } from './trigger'

const blank = (): ReminderForm => ({
  title: '',
  description: '',
  remindTime: '',
  repeatType: 'once',
  repeatDays: [],
  startDate: '',
  endDate: '',
  petId: null,
  status: 'active',
})

const readForm = (item: Partial<RecordReminder>): ReminderForm => ({
  title: item.title ?? '',
  description: item.description ?? '',
  remindTime: item.remindTime ?? '',
  repeatType: item.repeatType || 'once',
  repeatDays: Array.isArray(item.repeatDays) ? sortReminderWeekdays(item.repeatDays.map(Number)) : [],
  startDate: item.startDate ?? '',
  endDate: !item.repeatType || item.repeatType === 'once' ? '' : (item.endDate ?? ''),
  petId: item.petId ?? null,
  status: item.status === 'paused' ? 'paused' : 'active',
})

/** The form of the reminder with this id, or of a new one. */
export function useReminderEditor(id: number) {
  const auth = useAuthStore()
  const isEdit = id > 0
  const form = reactive(blank())
  const state = ref<'loading' | 'failed' | 'ready'>(isEdit ? 'loading' : 'ready')
  let reading = false

  const pet = computed(() => auth.petList.find(one => String(one.id) === String(form.petId)))
  const isOnce = computed(() => form.repeatType !== 'daily' && form.repeatType !== 'weekly')
  const isScheduled = computed(() => Boolean(form.remindTime && form.startDate && (form.repeatType !== 'weekly' || form.repeatDays.length)))
  const nextTriggerAt = computed(() => (isScheduled.value ? computeNextTriggerAt(form, now()) : undefined))
  const isExpired = computed(() => isEdit && isScheduled.value && !nextTriggerAt.value)
  const canSubmit = computed(() => Boolean(form.title.trim() && nextTriggerAt.value))
  const texts = computed(() =>
    describePlan(form, { pet: pet.value, ready: isScheduled.value, expired: isExpired.value, next: nextTriggerAt.value }),
  )

  requireSignIn(async () => {
    if (!auth.petList.length) await loadPets()
    if (state.value !== 'ready') await loadItem()
  })

  async function loadPets() {
    try {
      auth.setPetList(await fetchPets())
    } catch (error) {
      log.error('获取宠物列表失败', error)
    }
  }

  /** Until it has been read nothing may be saved: an empty form would overwrite it. */
  async function loadItem() {
    if (reading) return
    reading = true
    state.value = 'loading'
    try {
      const item = await apiClient.get<RecordReminder | undefined>(apiPath`/record-reminders/${id}`)
      if (item) Object.assign(form, readForm(item))
      state.value = item ? 'ready' : 'failed'
    } catch (error) {
      log.error('获取提醒失败', error)
      if (!fieldsOf(error).handled) void showAppToast({ title: '加载失败，请重试', type: 'error' })
      state.value = 'failed'
    }
    reading = false
  }

  function check(): [string, 'warning' | 'info'] | undefined {
    const [start, end] = [form.startDate, form.endDate].map(parseReminderDate)
    if (!form.title.trim()) return ['请填写提醒内容', 'warning']
    if (!form.remindTime) return ['请选择提醒时间', 'warning']
    if (!form.startDate) return [isOnce.value ? '请选择提醒日期' : '请选择生效起始日', 'warning']
    if (form.repeatType === 'weekly' && !form.repeatDays.length) return ['请选择重复日期', 'warning']
    if (!isOnce.value && start && end && start > end) return ['结束日期需晚于开始日期', 'info']
    if (nextTriggerAt.value) return undefined
    return [isExpired.value ? '提醒时间已过，请调整日期或时间' : '未计算出有效提醒时间', 'info']
  }

  const buildPayload = () => ({
    title: form.title.trim(),
    description: form.description.trim(),
    remindTime: form.remindTime,
    repeatType: isOnce.value ? 'once' : form.repeatType,
    repeatDays: form.repeatType === 'weekly' ? form.repeatDays : [],
    startDate: form.startDate || null,
    endDate: isOnce.value ? null : form.endDate || null,
    petId: form.petId,
    ...(isEdit && { status: form.status }),
  })

  const {
    run: send,
    busy: saving,
    leaving: saved,
  } = useSubmit(
    () => (isEdit ? apiClient.put(apiPath`/record-reminders/${id}`, buildPayload()) : apiClient.post('/record-reminders', buildPayload())),
    {
      done: isEdit ? '已保存' : '提醒已创建',
      failed: error => errorText(error, '保存失败，请稍后重试', ['message']),
      logged: '保存提醒失败',
      follow: () => bus.emit('recordReminderUpdated'),
      leave: () => goBack('/pages/weight/reminder-list'),
      after: 360,
    },
  )

  return {
    isEdit,
    form,
    state,
    loadItem,
    pet,
    isOnce,
    isExpired,
    canSubmit,
    texts,
    saving,
    saved,
    submit() {
      if (state.value !== 'ready') return void loadItem()
      const wrong = check()
      if (wrong) void showAppToast({ title: wrong[0], type: wrong[1] })
      else void send()
    },
    toggleStatus() {
      if (isExpired.value) return void showAppToast({ title: '请先修改日期或时间', type: 'warning' })
      form.status = form.status === 'paused' ? 'active' : 'paused'
    },
    async pickTime() {
      form.remindTime = (await phone.pickers.time({ title: '提醒时间', value: form.remindTime })) ?? form.remindTime
    },
    async pickDate(field: 'startDate' | 'endDate') {
      form[field] = (await phone.pickers.date({ title: '选择日期', value: form[field] })) ?? form[field]
    },
    clearEndDate() {
      if (!form.endDate) return
      form.endDate = ''
      void showAppToast({ title: '已清除结束日期', type: 'info' })
    },
  }
}
