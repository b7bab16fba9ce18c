import { area } from '../http'
import { dietRecords } from './diets'
import { expenseRecords } from './expenses'
import { mealPlans } from './meal-plans'
import { recordReminders } from './reminders'
import { vaccineBook } from './vaccine-book'
import { weightRecords } from './weights'

export const health = area()
/** Of "/pets/health-records" and "/pets/:id/…" the first that fits answers, so the paths without a pet stand first in each. */
for (const records of [vaccineBook, expenseRecords, dietRecords, weightRecords, mealPlans, recordReminders]) health.route('/', records)
