import { computed, ref, watch, type Ref } from 'vue'

import { bus, now, phone } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { formatTime } from '@/utils/dates'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

import { today } from '../days'
import { formatAmount, isPayable, sanitizeAmount } from './amount'
import { getCategory, type ExpenseCategoryKey, type ExpensePet } from './expenses'

/** That day at the present time of day, in UTC. */
const momentOn = (date: string) => new Date(`${date}T${formatTime(now(), 'HH:mm')}:00`).toISOString()

interface Ledger {
  /** Answers whether the month of the new bill could be shown. */
  showBooked(month: string): Promise<boolean>
  /** A try has failed; the bill may be booked all the same. */
  readAnew(): unknown
}

/** The sheet that books a bill. */
export function useExpenseForm(pets: Readonly<Ref<ExpensePet[]>>, givenPet: number, ledger: Ledger) {
  const visible = ref(false)
  const petId = ref<number | undefined>(givenPet || undefined)
  const category = ref<ExpenseCategoryKey>()
  const subcategory = ref<string>()
  const amount = ref('')
  const note = ref('')
  const date = ref(today())
  /** The moment of the bill. A further try is about the same one. */
  let moment = ''
  watch(date, () => (moment = ''), { flush: 'sync' })
  /** A try that failed may have booked the bill all the same. */
  let tried = false

  const pet = computed(() => pets.value.find(({ id }) => id === petId.value))
  const settlePet = () => void (pet.value || (petId.value = pets.value[0]?.id))
  // When the pet of a bill that is being written is gone, the user says whose it is.
  watch(pets, () => visible.value || settlePet())

  const { run: save, busy: saving } = useSubmit(
    async () => {
      tried = true
      const bill = {
        amount: Number(amount.value),
        category: category.value!,
        subcategory: subcategory.value ?? null,
        note: note.value.trim(),
        recorded_at: (moment ||= momentOn(date.value)),
      }
      const told = `${pet.value?.name || '宠物'} · ${getCategory(bill.category).name} ¥${formatAmount(amount.value)} 记好啦`
      const month = date.value.slice(0, 7)
      await apiClient.post(apiPath`/pets/${petId.value!}/expenses`, bill)
      return { told, month }
    },
    {
      done: ({ told }) => told,
      failed: error => errorText(error, '保存失败，请稍后重试', ['data']),
      logged: '保存账单失败',
      refused: ledger.readAnew,
      follow({ told, month }) {
        visible.value = false
        bus.emit('expenseRecordUpdated', true)
        // The next bill needn't wait until the month is there. Where that fails, its toast would hide that this one is booked.
        void ledger.showBooked(month).then(isShown => void (isShown || showAppToast({ title: told, type: 'success' })))
      },
    },
  )

  const canSave = computed(() => isPayable(amount.value) && pet.value !== undefined && category.value !== undefined)

  return {
    visible,
    petId,
    category,
    subcategory,
    amount,
    note,
    date,
    saving,
    canSave,

    open() {
      if (visible.value) return
      if (!pets.value.length) return void showAppToast({ title: '请先添加宠物', icon: 'none' })
      settlePet()
      moment = ''
      tried = false
      amount.value = ''
      subcategory.value = undefined
      note.value = ''
      date.value = today()
      visible.value = true
    },
    /** Not while it saves: what was typed would be lost if that fails. */
    close() {
      phone.keyboard.hide()
      if (saving.value) return
      visible.value = false
      if (!tried) return
      bus.emit('expenseRecordUpdated', true)
      void ledger.readAnew()
    },
    /** The field shows what is left of the typed text, also when that is what it held before. */
    typeAmount(event: Event) {
      const field = event.target as HTMLInputElement
      amount.value = sanitizeAmount(field.value, amount.value)
      field.value = amount.value
    },
    selectCategory(key: ExpenseCategoryKey) {
      if (key !== category.value) subcategory.value = undefined
      category.value = key
    },
    toggleSubcategory: (name: string) => void (subcategory.value = name === subcategory.value ? undefined : name),
    async pickDate() {
      date.value = (await phone.pickers.date({ title: '选择日期', value: date.value, end: today() })) ?? date.value
    },
    save: () => void (visible.value && canSave.value && save()),
  }
}
export type ExpenseForm = ReturnType<typeof useExpenseForm>
