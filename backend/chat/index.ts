import { area } from '../http'

export const chat = area()
