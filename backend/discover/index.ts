import { area } from '../http'

export const discover = area()
