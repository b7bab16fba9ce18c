import { area } from '../http'
import { weightRecords } from './weights'

export const health = area()
for (const records of [weightRecords]) health.route('/', records)
