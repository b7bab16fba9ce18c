/** Something to do on a day at a time, or on many days. */
export interface RecordReminder {
  id: number
  title: string
  description: string
  colorKey: string
  /** Whom it is about, in the user's own words. */
  clientName: string
  address: string
  /** HH:MM, as the wall clock says. */
  remindTime: string
  repeatType: string
  /** Sunday is 0. */
  repeatDays: number[]
  startDate: string
  endDate?: string
  remindEnabled: boolean
  remindLeadMinutes: number
  /** Of the item as a whole: a repeated one is done on all its days. */
  isCompleted: boolean
  status: string
  petId?: number
  /** When the phone is told next. */
  nextTriggerAt?: string
}
