import { area } from '../http'

export const adoption = area()
