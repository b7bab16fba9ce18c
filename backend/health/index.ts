import { area } from '../http'

export const health = area()
