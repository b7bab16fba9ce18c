import type { MealPlan, MealPlanIngredient, MealPlanList, MealPlanStep } from '../../src/pages/weight/meal-plan/plans'
import { area, bodyOf, idOf, notFound, numberOf, ok, recordPageOf, signedIn, textOf, type Call, type Input } from '../http'
import { petOf, type Pet } from '../pet/pets'
import { DAY } from '../times'
import { newId, petNamed } from './owners'

const ago = (days: number) => new Date(Date.now() - days * DAY).toISOString()

const sample = (pet: Pet, days: number, plan: Pick<MealPlan, 'title' | 'mealTime' | 'ingredients'> & Partial<MealPlan>): MealPlan => ({
  id: newId(),
  petId: pet.id,
  servings: 1,
  steps: [],
  updatedAt: ago(days),
  ...plan,
})
const part = (name: string, amount: number, unit: string, note = ''): MealPlanIngredient => ({ name, amount, unit, note })

const [milkTea, bean] = ['奶茶', '豆包'].map(petNamed) as [Pet, Pet]
const plans: MealPlan[] = [
  sample(milkTea, 0.1, {
    title: '鸡胸肉南瓜减脂餐',
    goal: '低脂高蛋白，吃得饱',
    mealTime: '晚餐',
    servings: 2,
    calories: 96,
    prepMinutes: 20,
    ingredients: [
      part('鸡胸肉', 60, 'g', '水煮，撕碎'),
      part('南瓜', 15, 'g', '蒸软'),
      part('蛋黄', 0.5, '个'),
      part('煮肉的汤', 20, 'ml'),
    ],
    steps: [
      { title: '煮', description: '鸡胸肉冷水下锅，水开后再煮八分钟。' },
      { title: '拌', description: '南瓜压成泥，和肉丝、蛋黄拌匀，放到不烫手。' },
    ],
    tips: '一次做两份，另一份冷藏，第二天加热水拌开。奶茶会在第一份吃完时就开始打听第二份。',
    lastPreparedAt: ago(2),
  }),
  sample(milkTea, 6, {
    title: '三文鱼西兰花',
    goal: '毛发',
    mealTime: '午餐',
    prepMinutes: 15,
    ingredients: [part('三文鱼', 40, 'g', '去刺'), part('西兰花', 10, 'g', '只要花')],
    steps: [{ title: '蒸', description: '一起蒸十分钟，压碎。' }],
  }),
  sample(milkTea, 21, {
    title: '过节那天的一小碗',
    goal: '让它也过个节',
    mealTime: '全家吃饭的时候',
    calories: 60,
    ingredients: [part('虾仁', 2, '只', '不放盐'), part('鸡汤', 30, 'ml', '撇油')],
  }),
  sample(bean, 4, {
    title: '牛肉胡萝卜饭',
    goal: '遛弯前的能量',
    mealTime: '早餐',
    servings: 3,
    calories: 420,
    prepMinutes: 35,
    ingredients: [part('瘦牛肉', 120, 'g'), part('米饭', 60, 'g'), part('胡萝卜', 30, 'g', '切丁煮软'), part('橄榄油', 2, 'ml')],
    steps: [{ title: '焖', description: '胡萝卜和牛肉焖熟，最后拌进米饭。' }],
  }),
]

const plansOf = (pet: Pet) =>
  plans.filter(({ petId }) => petId === pet.id).toSorted((one, other) => other.updatedAt.localeCompare(one.updatedAt) || other.id - one.id)

function planOf(call: Call): MealPlan {
  const pet = petOf(call)
  const id = idOf(call.req.param('plan'))
  return plans.find(plan => plan.id === id && plan.petId === pet.id) ?? notFound('餐谱不存在或已删除')
}

const listOf = (value: unknown) => (Array.isArray(value) ? (value.slice(0, 20) as Input[]) : [])
const optional = (value: unknown, name: string, max: number) => (value === undefined ? undefined : numberOf(value, { name, max }))

/** What a form sends stands for the whole plan: a field that it leaves out is empty. */
function contentOf(body: Input): Omit<MealPlan, 'id' | 'petId' | 'lastPreparedAt' | 'updatedAt'> {
  return {
    title: textOf(body.title, { name: '餐谱名称', min: 1, max: 40 }),
    goal: textOf(body.goal, { name: '营养目标', max: 60 }) || undefined,
    mealTime: textOf(body.meal_time, { name: '喂食场景', min: 1, max: 20 }),
    servings: numberOf(body.servings, { name: '份数', min: 1, max: 8 }),
    calories: optional(body.calories, '卡路里', 20_000),
    prepMinutes: optional(body.prep_minutes, '准备时间', 600),
    ingredients: listOf(body.ingredients).map(({ name, amount, unit, note }) => ({
      name: textOf(name, { name: '食材', min: 1, max: 40 }),
      amount: amount === null ? undefined : optional(amount, '用量', 999_999),
      unit: textOf(unit, { name: '单位', max: 10 }),
      note: textOf(note, { name: '备注', max: 50 }),
    })),
    steps: listOf(body.steps).map(({ title, description }): MealPlanStep => ({
      title: textOf(title, { name: '步骤', max: 30 }),
      description: textOf(description, { name: '步骤', max: 160 }),
    })),
    tips: textOf(body.tips, { name: '小贴士', max: 160 }) || undefined,
  }
}

function preparedAt({ preparedToday }: Input, before?: string): string | undefined {
  if (preparedToday === undefined) return before
  return preparedToday ? new Date().toISOString() : undefined
}

export const mealPlans = area()

mealPlans.get('/pets/:id/meal-plans', signedIn, call => {
  const all = plansOf(petOf(call))
  const { mealTime = '', keyword = '' } = call.req.query()
  const wanted = all.filter(plan => (!mealTime || plan.mealTime === mealTime) && plan.title.includes(keyword.trim()))
  const { items: records, pagination } = recordPageOf(call, wanted)
  const summary = {
    totalPlans: all.length,
    featuredGoal: all.find(({ goal }) => goal)?.goal,
    featuredMealTime: all[0]?.mealTime,
    latestUpdatedAt: all[0]?.updatedAt,
    recentMealTimes: [...new Set(all.map(plan => plan.mealTime))].slice(0, 3),
  }
  return ok<MealPlanList>(call, { records, pagination, summary })
})

mealPlans.get('/pets/:id/meal-plans/:plan', signedIn, call => ok<{ plan: MealPlan }>(call, { plan: planOf(call) }))

mealPlans.post('/pets/:id/meal-plans', signedIn, async call => {
  const pet = petOf(call)
  const body = await bodyOf(call)
  plans.push({ id: newId(), petId: pet.id, ...contentOf(body), lastPreparedAt: preparedAt(body), updatedAt: new Date().toISOString() })
  return ok(call)
})

mealPlans.put('/pets/:id/meal-plans/:plan', signedIn, async call => {
  const plan = planOf(call)
  const body = await bodyOf(call)
  Object.assign(plan, contentOf(body), {
    lastPreparedAt: preparedAt(body, plan.lastPreparedAt),
    updatedAt: new Date().toISOString(),
  })
  return ok(call)
})

mealPlans.delete('/pets/:id/meal-plans/:plan', signedIn, call => {
  plans.splice(plans.indexOf(planOf(call)), 1)
  return ok(call)
})
