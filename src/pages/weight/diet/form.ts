import { computed, ref, shallowRef } from 'vue'

import { bus, log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { latestRun } from '@/utils/latest'
import { numberOf } from '@/utils/numbers'
import { onBackOnline } from '@/utils/page/events'
import { goBack } from '@/utils/page/leave'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { recordsOf } from '@/utils/record'

import { useFormCheck, type Wrong } from '../form-check'
import { emptyIngredient, isAmount, toIngredientRow } from '../ingredients'
import { usePagePet } from '../page-pet'
import { checkRecordTime, useRecordTime } from '../record-time'
import { isCustom, settleBrand } from './brands'
import { cleanItems, LARGEST_AMOUNT, MOST_INGREDIENTS, readDietCache, writeDietCache, type BrandValue } from './cache'
import type { DietBrandOption, DietCategoryOption } from './diets'

const NO_CATEGORY: DietCategoryOption = { value: '', label: '' }
const AMOUNT_LABELS: Record<string, string> = { water: '饮水量', staple: '主粮量', snack: '零食量', supplement: '摄入量' }

export function useDietForm(givenPet: number, petChanged: () => void) {
  const pagePet = usePagePet({ petId: givenPet, prefers: 'app', isForm: true, changed: petChanged })
  const { petId } = pagePet
  const check = useFormCheck()
  const when = useRecordTime()

  const categories = shallowRef<DietCategoryOption[]>([])
  const selected = ref('')
  const brands = shallowRef<DietBrandOption[]>([])
  const brand = ref<BrandValue | null>(null)
  /** The brand is a name that the user typed, even if it reads like an id. */
  const isOwnBrand = ref(false)
  const brandLoading = ref(false)
  const rows = ref([emptyIngredient()])
  const amount = ref('')
  const unit = ref('')
  const note = ref('')
  const categoryLoads = latestRun()
  const brandLoads = latestRun()

  const category = computed(() => categories.value.find(({ value }) => value === selected.value) ?? NO_CATEGORY)
  const isHomemade = computed(() => selected.value === 'homemade')
  const isWater = computed(() => selected.value === 'water')
  const usualUnit = computed(() => category.value.defaultUnit || (isWater.value ? 'ml' : ''))

  /** Asked for again as long as there are none: without a category nothing can be saved. */
  async function fetchCategories() {
    if (categories.value.length) return
    const isLatest = categoryLoads.begin()
    try {
      const answer = await apiClient.get<{ categories?: unknown }>('/pets/diets/options')
      if (!isLatest()) return
      categories.value = recordsOf<DietCategoryOption>(answer.categories)
      const first = categories.value[0]
      if (first && !selected.value) applyCategory(first.value, { keepAmount: true })
    } catch (error) {
      log.error('获取饮食类别失败', error)
    }
  }

  onBackOnline(fetchCategories)

  function applyCategory(value: string, { keepAmount = false } = {}) {
    selected.value = value
    brands.value = []
    settleOn(null)
    const cached = isHomemade.value ? (readDietCache().homemadeItems ?? []) : []
    rows.value = cached.length ? cached.map(toIngredientRow) : [emptyIngredient()]
    if (!keepAmount) amount.value = ''
    if (!keepAmount || !unit.value) unit.value = usualUnit.value
    void fetchBrands()
  }

  function settleOn(value: BrandValue | null) {
    brand.value = value
    isOwnBrand.value = isCustom(brands.value, value)
  }

  async function fetchBrands() {
    const isLatest = brandLoads.begin()
    const { value, hasBrand, brandCategory } = category.value
    brandLoading.value = Boolean(hasBrand)
    if (!hasBrand) return
    const remembered = readDietCache().brandSelections[value]
    if (isCustom([], remembered)) settleOn(remembered)
    try {
      const answer = await apiClient.get('/pets/diets/brands', { category: brandCategory || value })
      if (!isLatest()) return
      brands.value = recordsOf<DietBrandOption>(answer)
      settleOn(settleBrand(brands.value, remembered, brand.value))
      if (remembered !== undefined && brand.value === null) rememberBrand(value, null)
    } catch (error) {
      log.error('获取饮食品牌失败', error)
      if (isLatest() && !isOwnBrand.value) brand.value = null
    }
    if (isLatest()) brandLoading.value = false
  }

  function rememberBrand(key: string, value: BrandValue | null) {
    const { brandSelections } = readDietCache()
    const { [key]: _before, ...others } = brandSelections
    writeDietCache({ brandSelections: value === null ? others : { ...brandSelections, [key]: value } })
  }

  function validate(seen: { pet: boolean; category: boolean }): Wrong | undefined {
    if (!seen.pet || petId.value === undefined) return ['pet', '请选择宠物']
    if (!seen.category || !selected.value) return ['category', '请选择类别']
    if (category.value.hasBrand && brand.value === null) return ['brand', '请选择品牌']
    if (isHomemade.value && !cleanItems(rows.value).length) return ['items', '请添加自制食材']
    if (isHomemade.value && rows.value.some(row => !isAmount(row.amount, LARGEST_AMOUNT))) return ['items', '请填写正确的食材用量']
    const wrongTime = checkRecordTime(when.date.value, when.time.value)
    if (wrongTime) return ['time', wrongTime]
    if (isWater.value) return (numberOf(amount.value.trim()) ?? 0) > 0 ? undefined : ['amount', '请输入饮水量']
    return isAmount(amount.value) ? undefined : ['amount', '摄入量需为正数']
  }

  function buildPayload() {
    const shownUnit = isWater.value ? usualUnit.value : unit.value.trim()
    return {
      category: selected.value,
      recorded_at: when.recordedAt(),
      ...(category.value.hasBrand && (isOwnBrand.value ? { brand_name: String(brand.value).trim() } : { brand_id: brand.value })),
      ...(isHomemade.value && { items: cleanItems(rows.value) }),
      ...(!isHomemade.value && amount.value.trim() && { amount: Number(amount.value) }),
      ...(shownUnit && { unit: shownUnit }),
      ...(note.value.trim() && { note: note.value.trim() }),
    }
  }

  const {
    run: send,
    busy: saving,
    leaving: saved,
  } = useSubmit(
    async (id: number) => {
      const payload = buildPayload()
      const usedBrand = category.value.hasBrand ? brand.value : undefined
      // What is remembered doesn't say whether it was typed: a name that reads like an id would come back as that brand.
      const isUnclear = isOwnBrand.value && !isCustom(brands.value, brand.value)
      await apiClient.post(apiPath`/pets/${id}/diets`, payload, true)
      if (usedBrand !== undefined) rememberBrand(payload.category, isUnclear ? null : usedBrand)
      if (payload.items) writeDietCache({ homemadeItems: payload.items })
    },
    {
      done: '保存成功',
      failed: '保存失败，请稍后再试',
      logged: '保存饮食记录失败',
      refused: pagePet.fetchPets,
      follow: (_, id) => bus.emit('dietRecordUpdated', { petId: id }),
      leave: () => goBack('/pages/weight/diet-history'),
    },
  )

  return {
    ...pagePet,
    ...check,
    when,
    categories,
    selected,
    category,
    isHomemade,
    isWater,
    amountLabel: computed(() => AMOUNT_LABELS[selected.value] ?? '摄入量（可选）'),
    usualUnit,
    brands,
    brand,
    isOwnBrand,
    brandLoading,
    rows,
    amount,
    unit,
    note,
    saving,
    saved,
    fetchCategories,
    chooseCategory: (value: string) => void (value === selected.value || applyCategory(value)),
    addRow: () => void (rows.value.length < MOST_INGREDIENTS && rows.value.push(emptyIngredient())),
    removeRow: (index: number) => void (rows.value.length > 1 && rows.value.splice(index, 1)),
    /** What a meal plan brings takes the place of what was typed, and is remembered at once. */
    importRows(items: unknown[]) {
      const cleaned = cleanItems(items)
      rows.value = cleaned.map(toIngredientRow)
      writeDietCache({ homemadeItems: cleaned })
    },
    async save() {
      // What had to be asked for at this tap is shown first: nobody has seen yet what would be saved.
      const seen = { pet: !pagePet.unknown.value, category: selected.value !== '' }
      await fetchCategories()
      if ((await pagePet.knownPets()) && check.passes(validate(seen))) void send(petId.value!)
    },
  }
}
