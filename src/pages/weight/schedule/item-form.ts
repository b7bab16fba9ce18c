import { reactive, ref } from 'vue'

import { phone } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

import { today } from '../days'
import { defaultScheduleTime } from './calendar'
import type { ScheduleMonth } from './month'
import { normalizeReminder, type RecordReminder } from './reminders'

const blank = (date: string) => ({
  title: '',
  colorKey: 'orange',
  clientName: '',
  date,
  time: defaultScheduleTime(date),
  address: '',
  remindEnabled: false,
  remindLeadMinutes: 15,
})

/** The sheet that makes or changes an item. `saved` is told what the form held. */
export function useScheduleForm(schedule: ScheduleMonth, saved: (form: ReturnType<typeof blank>) => unknown) {
  const visible = ref(false)
  const editingId = ref<number>()
  const form = reactive(blank(today()))
  const timeMissing = ref(false)

  function show(id: number | undefined, content: typeof form) {
    editingId.value = id
    Object.assign(form, content)
    timeMissing.value = false
    visible.value = true
  }

  function buildPayload() {
    const { title, colorKey, clientName, date, time, address, remindEnabled, remindLeadMinutes } = form
    return {
      title: title.trim(),
      colorKey,
      clientName: clientName.trim(),
      startDate: date,
      remindTime: time,
      address: address.trim(),
      remindEnabled,
      remindLeadMinutes,
      timezone: 'Asia/Shanghai',
    }
  }

  const { run: send, busy: sending } = useSubmit(
    async () => {
      const [id, sent] = [editingId.value, { ...form }]
      const answer = id
        ? await apiClient.put(apiPath`/record-reminders/${id}`, buildPayload())
        : await apiClient.post('/record-reminders', { ...buildPayload(), repeatType: 'once' })
      return { item: normalizeReminder(answer), isNew: !id, sent }
    },
    {
      done: ({ isNew }) => (isNew ? '已记下' : '已更新'),
      logged: '保存日程失败',
      follow({ item, sent }) {
        visible.value = false
        schedule.put(item)
        schedule.selectedDate.value = sent.date
        schedule.showMonth(sent.date.slice(0, 7), { silent: true })
        // Whoever is asked about notifications needn't wait with the next item.
        void saved(sent)
      },
    },
  )

  const { run: remove, busy: deleting } = useSubmit((id: number) => apiClient.delete(apiPath`/record-reminders/${id}`), {
    ask: () => ({
      title: '删除日程？',
      content: '删掉后这条记录就找不回来啦，确定吗？',
      confirmText: '删除',
      danger: true,
    }),
    done: '已删除',
    logged: '删除日程失败',
    follow(_, id) {
      visible.value = false
      schedule.remove(id)
    },
  })
  const isBusy = () => sending.value || deleting.value

  function check(): string {
    if (!form.title.trim()) return '请输入日程标题'
    if (!form.date) return '请选择日期'
    timeMissing.value = !form.time
    return form.time ? '' : '请选择时间'
  }

  return {
    visible,
    editingId,
    form,
    timeMissing,
    sending,
    openNew: (date: string) => show(undefined, blank(date)),
    openItem(item: RecordReminder) {
      const { title, colorKey, clientName, remindTime, address, remindEnabled, remindLeadMinutes, startDate } = item
      const date = schedule.selectedDate.value || startDate
      show(item.id, { title, colorKey, clientName, date, time: remindTime, address, remindEnabled, remindLeadMinutes })
    },
    /** Not while it saves: what was typed would be lost if that fails. */
    close: () => void (isBusy() || (visible.value = false)),
    save() {
      if (!visible.value || isBusy()) return
      const wrong = check()
      if (wrong) void showAppToast({ title: wrong, type: 'warning' })
      else void send()
    },
    remove: () => void (editingId.value && !isBusy() && remove(editingId.value)),
    async pickDate() {
      const picked = await phone.pickers.date({ title: '选择日期', value: form.date })
      if (!picked) return
      form.date = picked
      if (editingId.value || picked !== today()) return
      form.time = defaultScheduleTime(picked)
      timeMissing.value = false
    },
    async pickTime() {
      form.time = (await phone.pickers.time({ title: '选择时间', value: form.time })) ?? form.time
      timeMissing.value &&= !form.time
    },
  }
}
export type ScheduleForm = ReturnType<typeof useScheduleForm>
