import { area } from '../http'
import { captcha } from './captcha'
import { levels } from './levels'
import { relations } from './relations'
import { signIn } from './sign-in'
import { webTickets } from './web-tickets'

export const user = area().route('/', captcha).route('/', signIn).route('/', relations).route('/', webTickets).route('/', levels)
