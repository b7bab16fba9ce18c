import { computed, reactive, ref, watch } from 'vue'

import { bus, log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { numberOf } from '@/utils/numbers'
import { goBack, useLeaveLater } from '@/utils/page/leave'
import { mayAct, requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

import { useFormCheck, type Wrong } from '../form-check'
import { emptyIngredient, isAmount, toIngredientRow } from '../ingredients'
import { usePagePet } from '../page-pet'
import { CUSTOM_TIME, mealTimePresets, type MealPlan } from './plans'

export const MOST_INGREDIENTS = 8
export const MOST_STEPS = 6
export const MOST_SERVINGS = 8

const HUB = '/pages/weight/index'
const emptyStep = () => ({ title: '', description: '' })

/** The form of a new plan, or of the plan with this id. */
export function useMealPlanForm(givenPet: number, planId: number) {
  const isEdit = planId > 0
  const leaveLater = useLeaveLater(HUB)
  const check = useFormCheck()
  const pagePet = usePagePet({ petId: givenPet, prefers: 'page', keepsPet: true, isForm: !isEdit })
  const { pets } = pagePet
  /** A plan stays with its pet, whichever one the app turns to. */
  const ownPet = ref<number>()
  const petId = computed(() => ownPet.value ?? pagePet.petId.value)

  const state = ref<'loading' | 'ready'>(isEdit ? 'loading' : 'ready')
  let reading = false

  const form = reactive({
    title: '',
    goal: '',
    preset: mealTimePresets[0].value as string,
    customTime: '',
    servings: 1,
    calories: '',
    prepMinutes: '',
    ingredients: [emptyIngredient()],
    steps: [emptyStep()],
    tips: '',
    preparedToday: true,
  })
  /** In an old plan the switch counts only once it was touched. */
  const preparedTouched = ref(!isEdit)
  const mealTime = computed(() => (form.preset === CUSTOM_TIME ? form.customTime.trim() : form.preset))

  watch(
    () => form.preparedToday,
    () => (preparedTouched.value = true),
    { flush: 'sync' },
  )

  requireSignIn(async () => {
    await pagePet.fetchPets()
    if (state.value !== 'loading' || reading) return
    if (petId.value !== undefined) return loadPlan(petId.value)
    if (!pagePet.unknown.value) leaveLater('未找到宠物，无法编辑餐谱', 800)
  })

  async function loadPlan(owner: number) {
    reading = true
    try {
      const { plan } = await apiClient.get<{ plan?: MealPlan }>(apiPath`/pets/${owner}/meal-plans/${planId}`)
      ownPet.value = owner
      if (!plan) return leaveLater('餐谱不存在或已删除', 800)
      fill(plan)
      state.value = 'ready'
    } catch (error) {
      log.error('加载餐谱详情失败', error)
      leaveLater('餐谱加载失败', 1000, 'error')
    } finally {
      reading = false
    }
  }

  function fill(plan: MealPlan) {
    const { ingredients = [], steps = [], mealTime: time } = plan
    const isPreset = mealTimePresets.some(({ value }) => value === time)
    Object.assign(form, {
      title: plan.title ?? '',
      goal: plan.goal ?? '',
      preset: isPreset ? time : time ? CUSTOM_TIME : mealTimePresets[0].value,
      customTime: isPreset ? '' : (time ?? ''),
      servings: numberOf(plan.servings) || 1,
      calories: String(plan.calories ?? ''),
      prepMinutes: String(plan.prepMinutes ?? ''),
      ingredients: ingredients.length ? ingredients.map(toIngredientRow) : [emptyIngredient()],
      steps: steps.length ? steps.map(({ title = '', description = '' }) => ({ title, description })) : [emptyStep()],
      tips: plan.tips ?? '',
      preparedToday: Boolean(plan.lastPreparedAt),
    })
    preparedTouched.value = false
  }

  function validate(petSeen: boolean): Wrong | undefined {
    const named = form.ingredients.filter(({ name }) => name.trim())
    if (!petSeen || petId.value === undefined) return ['pet', '请选择宠物']
    if (!form.title.trim()) return ['title', '请填写餐谱名称']
    if (!mealTime.value) return ['mealTime', '请填写喂食场景']
    if (!named.length) return ['ingredients', '请至少添加一种食材']
    if (!named.every(({ amount }) => isAmount(amount))) return ['ingredients', '请输入正确的食材用量']
    if (!isAmount(form.calories, 20_000)) return ['numbers', '卡路里范围不正确']
    return isAmount(form.prepMinutes, 600) ? undefined : ['numbers', '准备时长范围不正确']
  }

  /** What is left out counts as emptied. */
  function buildPayload() {
    const { title, goal, servings, ingredients, steps, tips, calories, prepMinutes, preparedToday } = form
    return {
      title: title.trim(),
      ...(goal.trim() && { goal: goal.trim() }),
      meal_time: mealTime.value,
      servings,
      ingredients: ingredients
        .filter(({ name }) => name.trim())
        .map(row => ({ name: row.name.trim(), amount: numberOf(row.amount.trim()) ?? null, unit: row.unit.trim(), note: row.note.trim() })),
      steps: steps
        .map(step => ({ title: step.title.trim(), description: step.description.trim() }))
        .filter(step => step.title || step.description),
      ...(tips.trim() && { tips: tips.trim() }),
      ...(calories.trim() && { calories: Number(calories) }),
      ...(prepMinutes.trim() && { prep_minutes: Number(prepMinutes) }),
      ...(preparedTouched.value && { preparedToday }),
    }
  }

  const {
    run: send,
    busy: saving,
    leaving: saved,
  } = useSubmit(
    (owner: number) =>
      isEdit
        ? apiClient.put(apiPath`/pets/${owner}/meal-plans/${planId}`, buildPayload(), true)
        : apiClient.post(apiPath`/pets/${owner}/meal-plans`, buildPayload(), true),
    {
      done: isEdit ? '更新成功' : '保存成功',
      failed: isEdit ? '更新失败，请稍后再试' : '保存失败，请稍后再试',
      logged: isEdit ? '更新餐谱失败' : '保存餐谱失败',
      // A plan keeps its pet, also one that is gone.
      refused: isEdit ? undefined : pagePet.fetchPets,
      follow: (_, owner) => bus.emit('mealPlanUpdated', { petId: owner }),
      leave: () => goBack('/pages/weight/meal-plan/index'),
    },
  )

  return {
    isEdit,
    state,
    form,
    pets,
    pet: computed(() => pets.value.find(({ id }) => id === petId.value)),
    unknown: pagePet.unknown,
    pickPet: pagePet.pickPet,
    saving,
    saved,
    addIngredient: () => void (form.ingredients.length < MOST_INGREDIENTS && form.ingredients.push(emptyIngredient())),
    removeIngredient: (index: number) => void (form.ingredients.length > 1 && form.ingredients.splice(index, 1)),
    addStep: () => void (form.steps.length < MOST_STEPS && form.steps.push(emptyStep())),
    removeStep: (index: number) => void (form.steps.length > 1 && form.steps.splice(index, 1)),
    changeServings: (by: number) => void (form.servings = Math.min(MOST_SERVINGS, Math.max(1, form.servings + by))),
    ...check,
    async save() {
      if (!mayAct('请先登录', 500)) return
      // Pets that had to be asked for at this tap are shown first: nobody has seen yet whose plan it would be.
      const petSeen = isEdit || !pagePet.unknown.value
      if ((isEdit || (await pagePet.knownPets())) && check.passes(validate(petSeen))) void send(petId.value!)
    },
  }
}
