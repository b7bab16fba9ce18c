import { area } from '../http'
import { addresses } from './addresses'
import { vip } from './vip'

export const mall = area().route('/', addresses).route('/', vip)
