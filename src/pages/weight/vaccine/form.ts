import { computed, reactive, ref, shallowRef } from 'vue'

import { bus, log, phone, topPage, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppActionSheet, showAppModal, showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { onBackOnline } from '@/utils/page/events'
import { goBack } from '@/utils/page/leave'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { usePageTimers } from '@/utils/page/timers'
import { apiPath, safeDecode } from '@/utils/paths'
import { fetchPets } from '@/utils/pet/pets'
import { petName, type PetProfile } from '@/utils/pet/profile'
import { fieldsOf, recordsOf } from '@/utils/record'

import { addDays, formatDateKey, normalizeDateString, parseDateKey, today } from '../days'
import { checkStep } from './checks'
import {
  isCatOrDog,
  isHealthCategory,
  normalizeRecord,
  type HealthCategory,
  type HealthRecord,
  type HealthRecordTemplate,
  type PetHealthRecords,
} from './records'
import {
  autoNextDue,
  chosenNextDue,
  computeTemplateMeta,
  getTemplateRecords,
  isOutdated,
  normalizeDoseNumber,
  planNamedIn,
  reminderAdvanceDays,
  reminderPreview,
  reminderTime,
  resolveNextIntervalDays,
  type HealthEntry,
} from './templates'

const NO_PETS = '请先添加猫咪或狗狗'
const LEAVE_AFTER = 600
const LAST_STEP = 3

const warn = (title: string) => void showAppToast({ title, type: 'warning' })
const inform = (title: string) => void showAppToast({ title, type: 'info' })

/** What the user has said of the record. */
interface Said {
  /** The key of a plan; empty for none. */
  plan?: string
  itemName?: string
  dose?: string
  recordDate?: string
  interval?: string
  /** Holds until the book suggests a day. */
  dateBefore?: string
}

/** Three steps to a new record of a cat or dog: what was done, when to be reminded, what else there is to note. */
export function useHealthRecordForm(query: Record<string, string | undefined>) {
  const auth = useAuthStore()
  const page = usePage()
  const timers = usePageTimers()
  const loads = latestRun()
  const category: HealthCategory = isHealthCategory(query.category) ? query.category : 'vaccine'
  const isVaccine = category === 'vaccine'

  const step = ref(1)
  const allPets = shallowRef<PetProfile[]>(auth.petList)
  const petId = ref<number>()
  const templates = shallowRef<HealthRecordTemplate[]>([])
  const records = shallowRef<HealthRecord[]>([])
  /** The records of the pet. Without them the form knows of no dose to suggest. */
  const book = ref<'loading' | 'ready' | 'failed'>('loading')
  const openedOn = today()
  const suggestedDate = normalizeDateString(safeDecode(query.suggestedDate))
  /** All else follows from the pet's book, whenever that comes. */
  const said = ref<Said>({
    plan: safeDecode(query.templateKey) || undefined,
    dose: normalizeDoseNumber(query.suggestedDose)?.toString(),
    recordDate: (isVaccine && suggestedDate > openedOn ? openedOn : suggestedDate) || undefined,
  })
  const draft = reactive({ hospital: '', notes: '', manualNextDue: '', reminderEnabled: true })

  const pets = computed(() => allPets.value.filter(({ type }) => isCatOrDog(type)))
  const pet = computed(() => pets.value.find(({ id }) => id === petId.value))
  /** A plan is also known by its name; without a word of the user it is the first. */
  const template = computed(() => {
    const { itemName = '', plan = templates.value[0]?.key } = said.value
    return planNamedIn(itemName, templates.value) ?? templates.value.find(({ key }) => key === plan)
  })
  const meta = computed(() => computeTemplateMeta(getTemplateRecords(records.value, category, template.value), template.value))
  const nextDose = computed(() => (isVaccine && book.value === 'ready' ? meta.value.nextDoseNumber : undefined))
  /** What the first step shows. */
  const facts = computed(() => {
    const { itemName = template.value?.name ?? '', dose, recordDate, dateBefore = openedOn } = said.value
    const due = isVaccine ? meta.value.nextDueDate : ''
    return {
      plan: template.value?.name || itemName,
      itemName,
      dose: dose ?? String(nextDose.value ?? ''),
      recordDate: recordDate ?? (due > openedOn ? openedOn : due || dateBefore),
    }
  })
  const interval = computed(() => said.value.interval ?? String(template.value?.frequencyDays || ''))
  const entry = computed((): HealthEntry => {
    const { dose, recordDate } = facts.value
    return { ...draft, category, recordDate, interval: interval.value, dose: isVaccine ? normalizeDoseNumber(dose) : undefined }
  })
  const autoDue = computed(() => autoNextDue(entry.value, template.value))
  const nextDue = computed(() => chosenNextDue(entry.value, template.value))
  const preview = computed(() =>
    isOutdated(records.value, entry.value, facts.value.itemName, template.value) ? undefined : reminderPreview(entry.value, template.value),
  )

  /** No pets are known, since they couldn't be loaded. */
  let petsFailed = false
  /** What fills in the form, as long as it runs. */
  let loading: Promise<unknown> = Promise.resolve()
  /** The user has tapped what needs the form filled in, and it isn't yet. */
  const waiting = ref(false)

  async function waitForForm() {
    waiting.value = true
    await loadMissing()
    waiting.value = false
  }

  function loadMissing(): Promise<unknown> {
    if (petsFailed) return open()
    // Its user knows already that this fails.
    if (book.value === 'failed' && petId.value !== undefined) loading = fetchData(petId.value, true)
    return loading
  }

  async function openForm() {
    petsFailed = false
    try {
      allPets.value = await fetchPets()
      auth.setPetList(allPets.value)
    } catch (error) {
      log.error('获取宠物列表失败', error)
      if (!allPets.value.length) allPets.value = auth.petList
      petsFailed = !allPets.value.length
      if (petsFailed) return
    }
    const known = (id: unknown) => pets.value.find(one => String(one.id) === String(id))
    // When the pet of the record is gone, the user says which comes next.
    if (petId.value !== undefined && !known(petId.value) && pets.value.length) return
    const preferred = known(petId.value) ?? known(safeDecode(query.petId)) ?? known(auth.selectedPetId) ?? pets.value[0]
    // Back after a new sign-in, which has selected the first pet.
    if (preferred && preferred.id === petId.value && book.value === 'ready') auth.setSelectedPet(preferred)
    else if (preferred) await applyPet(preferred, true)
    else warn(NO_PETS)
  }
  const open = () => (loading = openForm())
  requireSignIn(open, { once: true })
  onBackOnline(loadMissing)

  async function applyPet(chosen: PetProfile, silent = false) {
    if (!isCatOrDog(chosen.type)) return warn(NO_PETS)
    if (chosen.id === petId.value && records.value.length) return warn('已切换到当前宠物')
    if (!allPets.value.some(({ id }) => id === chosen.id)) allPets.value = [...allPets.value, chosen]
    if (petId.value !== undefined && petId.value !== chosen.id) {
      sayAnew()
      Object.assign(draft, { manualNextDue: '', reminderEnabled: true })
    }
    petId.value = chosen.id
    if (auth.selectedPet?.id !== chosen.id) auth.setSelectedPet(chosen)
    templates.value = []
    records.value = []
    await fetchData(chosen.id)
    if (!silent && petId.value === chosen.id) inform(`已切换到${petName(chosen)}`)
  }

  const sayAnew = (plan?: string) => void (said.value = { plan, dateBefore: facts.value.recordDate })

  async function fetchData(id: number, silentError = false) {
    const isLatest = loads.begin()
    book.value = 'loading'
    try {
      const answer = await apiClient.get<PetHealthRecords>(apiPath`/pets/${id}/health-records`, {}, true, { silentError })
      if (!isLatest()) return
      templates.value = recordsOf<HealthRecordTemplate>(fieldsOf(answer.templates)[category])
      records.value = recordsOf(answer.records).map(record => normalizeRecord(record, category))
      book.value = 'ready'
    } catch (error) {
      if (isLatest()) book.value = 'failed'
      log.error('加载健康数据失败', error)
    }
  }

  async function pickTemplate() {
    if (waiting.value) return
    await waitForForm()
    if (topPage() !== page) return
    if (petId.value === undefined) return warn('请先选择宠物')
    if (!templates.value.length) return warn('当前分类暂无推荐计划，可手动填写')
    const chosen = await showAppActionSheet({ itemList: templates.value.map(({ name }) => name) }).catch(() => undefined)
    const picked = chosen && templates.value[chosen.tapIndex]
    if (!picked) return
    sayAnew(picked.key)
    if (draft.manualNextDue <= facts.value.recordDate) draft.manualNextDue = ''
  }

  /** It may name another plan, which has its own next dose. Else the plan that is shown stays, as the day does. */
  function nameItem(itemName: string) {
    if (book.value === 'ready') said.value.recordDate = facts.value.recordDate
    said.value.plan = template.value?.key ?? said.value.plan
    said.value.itemName = itemName
  }

  async function pickRecordDate() {
    const picked = await phone.pickers.date({ title: '接种日期', value: facts.value.recordDate, end: today() })
    if (!picked) return
    if (picked > today()) warn('记录日期不能晚于今天')
    said.value.recordDate = picked > today() ? today() : picked
    if (!draft.manualNextDue || draft.manualNextDue > said.value.recordDate) return
    draft.manualNextDue = ''
    inform('下次疫苗时间需晚于本次接种日期')
  }

  async function pickNextDue() {
    const start = formatDateKey(addDays(parseDateKey(facts.value.recordDate) ?? new Date(parseDateKey(today())!), 1))
    const value = nextDue.value && formatDateKey(nextDue.value.date)
    const picked = await phone.pickers.date({ title: '下次疫苗时间', value, start })
    if (!picked) return
    if (picked <= facts.value.recordDate) return inform('下次疫苗时间需晚于本次接种日期')
    draft.manualNextDue = picked
  }

  function applyAutoNextDueDate() {
    if (!autoDue.value) return
    draft.manualNextDue = formatDateKey(autoDue.value.date)
    inform('已使用推荐时间')
  }

  function toggleReminder(on: boolean) {
    draft.reminderEnabled = on
    said.value.interval = undefined
  }

  function buildBody() {
    const { reminderEnabled, hospital, notes } = draft
    const schedule = template.value?.schedule?.length
    return {
      category,
      itemName: facts.value.itemName.trim(),
      recordDate: facts.value.recordDate,
      itemKey: template.value?.key ?? null,
      ...(hospital && { hospital: hospital.trim() }),
      ...(notes && { notes: notes.trim() }),
      enableReminder: reminderEnabled,
      ...(reminderEnabled && {
        reminderTime: reminderTime(template.value),
        reminderAdvanceDays: reminderAdvanceDays(template.value),
        nextDueDate: nextDue.value && formatDateKey(nextDue.value.date),
        nextIntervalDays: resolveNextIntervalDays(entry.value, template.value),
      }),
      ...(isVaccine && { doseNumber: entry.value.dose, totalDoses: schedule || undefined }),
    }
  }

  const allSaid = () => JSON.stringify([petId.value, said.value, draft])
  const beginTry = () => ({ said: allSaid(), owner: petId.value!, reminder: preview.value, body: buildBody() })
  /** It may have been recorded without an answer: while its user says nothing else, a further try sends the same. */
  let tried: ReturnType<typeof beginTry> | undefined
  const isFurtherTry = () => tried?.said === allSaid()

  const {
    run: send,
    busy: saving,
    leaving: saved,
  } = useSubmit(
    async () => {
      if (!tried || !isFurtherTry()) tried = beginTry()
      const { owner, reminder, body } = tried
      await apiClient.post(apiPath`/pets/${owner}/health-records`, body, true)
      return { owner, reminder }
    },
    {
      done: ({ reminder }) => (reminder ? '' : '记录已保存'),
      failed: error => errorText(error, '保存失败，请稍后再试', ['message']),
      logged: '保存健康记录失败',
      refused() {
        tried = undefined
        return open()
      },
      follow: ({ owner }) => bus.emit('petHealthRecordUpdated', { petId: owner }),
      async leave({ reminder }) {
        if (reminder) await tellOfReminder(reminder).catch(() => {})
        // Whoever has left the page meanwhile stays where they are.
        await new Promise<void>(resolve => timers.after(reminder ? 0 : LEAVE_AFTER, resolve))
        await goBack('/pages/weight/vaccine/index')
      },
      after: 0,
    },
  )

  const tellOfReminder = ({ startDate, dueDate }: NonNullable<typeof preview.value>) =>
    showAppModal({
      title: '提醒已安排',
      content: `我们已为你自动创建下一次提醒计划，后续有安排会第一时间通知你。\n提醒将从 ${startDate} 开始，目标日期为 ${dueDate}。`,
      confirmText: '我知道了',
      showCancel: false,
    })

  /** What the open step shows of what follows from the book. */
  const shown = () => JSON.stringify(step.value === 1 ? [petId.value, facts.value] : [step.value, nextDue.value])

  async function next() {
    const seen = shown()
    await waitForForm()
    if (petsFailed) return
    // What has changed since the tap has yet to be seen.
    if (shown() !== seen) return
    // The dose of that day may be what the first try has recorded.
    const others = isFurtherTry() ? records.value.filter(({ recordDate }) => recordDate !== facts.value.recordDate) : records.value
    const wrong = checkStep(step.value, {
      entry: entry.value,
      hasPet: pet.value !== undefined,
      itemName: facts.value.itemName,
      template: template.value,
      records: others,
    })
    if (wrong) return void showAppToast(wrong)
    if (step.value === LAST_STEP) return void send()
    // What goes on without the book stays as it was seen.
    if (book.value !== 'ready') Object.assign(said.value, { plan: '', recordDate: facts.value.recordDate })
    step.value += 1
  }

  return {
    category,
    isVaccine,
    step,
    pets,
    pet,
    template,
    nextDose,
    draft,
    said,
    facts,
    interval,
    autoDue,
    nextDue,
    preview,
    saving,
    saved,
    waiting,
    applyPet: (chosen: PetProfile) => (loading = applyPet(chosen)),
    pickTemplate,
    nameItem,
    pickRecordDate,
    pickNextDue,
    applyAutoNextDueDate,
    toggleReminder,
    next,
    back: () => void (step.value -= 1),
  }
}
