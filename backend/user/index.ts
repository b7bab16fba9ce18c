import { area } from '../http'
import { captcha } from './captcha'
import { relations } from './relations'
import { signIn } from './sign-in'

export const user = area().route('/', captcha).route('/', signIn).route('/', relations)
