import { ref } from 'vue'

import { now, phone } from '@/phone'
import { formatTime } from '@/utils/dates'

import { today } from './days'

/** Clocks that differ a little don't make a record one of the future. */
const AHEAD = 300_000

/** What is wrong with the moment of a record; empty when nothing is. */
export function checkRecordTime(date: string, time: string): string {
  if (!date || !time) return '请选择记录时间'
  const moment = new Date(`${date}T${time}:00`).getTime()
  if (Number.isNaN(moment)) return '记录时间无效'
  return moment - now() > AHEAD ? '记录时间不能晚于当前时间' : ''
}

/** When something was measured or eaten: now, until the user picks another day or time. */
export function useRecordTime() {
  const date = ref(today())
  const time = ref(formatTime(now(), 'HH:mm'))

  return {
    date,
    time,
    /** The phone's wall clock, without a zone. */
    recordedAt: () => `${date.value}T${time.value}:00`,
    async pickDate() {
      date.value = (await phone.pickers.date({ title: '选择日期', value: date.value, end: today() })) ?? date.value
    },
    async pickTime() {
      time.value = (await phone.pickers.time({ title: '选择时间', value: time.value })) ?? time.value
    },
  }
}
