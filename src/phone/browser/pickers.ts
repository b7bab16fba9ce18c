import { reactive } from 'vue'

import { now } from '../clock'
import type { Pickers } from '../types'
import { DatePicker, Picker, TimePicker, turnWheels } from './picker-sheet'

const YEARS_BACK = 120
const YEARS_AHEAD = 20
const UNITS: Record<string, string> = { year: '年', month: '月', day: '日' }

/** A day of the phone's own calendar; the engine would read the same text as midnight of UTC. */
function dayOf(text = ''): Date | undefined {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? []
  return year ? new Date(Number(year), Number(month) - 1, Number(day)) : undefined
}

const twoDigits = (part: number) => String(part).padStart(2, '0')

export const pickers: Pickers = {
  async date({ title = '选择日期', value, start, end } = {}) {
    const today = new Date(now())
    const minDate = dayOf(start) ?? new Date(today.getFullYear() - YEARS_BACK, 0, 1)
    const maxDate = dayOf(end) ?? new Date(today.getFullYear() + YEARS_AHEAD, 11, 31)
    /** The nearest day on offer. */
    const wheelsOf = (wanted: Date) => {
      const shown = new Date(Math.max(Number(minDate), Math.min(Number(maxDate), Number(wanted))))
      return [shown.getFullYear(), shown.getMonth() + 1, shown.getDate()].map(twoDigits)
    }
    const wheels = reactive({
      title,
      modelValue: wheelsOf(dayOf(value) ?? today),
      // In a month without that day the wheel would go back to the first.
      'onUpdate:modelValue'(turned: string[]) {
        const [year = 0, month = 0, day = 0] = turned.map(Number)
        const lastDay = new Date(year, month, 0).getDate()
        wheels.modelValue = wheelsOf(new Date(year, month - 1, Math.min(day, lastDay)))
      },
      minDate,
      maxDate,
      formatter: (type: string, option: { text: string }) => ({ ...option, text: option.text + UNITS[type] }),
    })
    const chosen = await turnWheels(DatePicker, wheels)
    return chosen?.join('-')
  },

  async time({ title = '选择时间', value } = {}) {
    const shown = value || new Date(now()).toTimeString().slice(0, 5)
    return (await turnWheels(TimePicker, { title, modelValue: shown.split(':') }))?.join(':')
  },

  async choice({ title = '请选择', items, index = 0 }) {
    const columns = items.map((text, value) => ({ text, value }))
    return (await turnWheels(Picker, { title, modelValue: [index], columns }))?.map(Number)[0]
  },
}
