import { area } from '../http'
import { vip } from './vip'

export const mall = area().route('/', vip)
