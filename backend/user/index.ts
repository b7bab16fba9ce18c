import { area } from '../http'
import { account } from './account'
import { captcha } from './captcha'
import { feedback } from './feedback'
import { growth } from './growth'
import { levels } from './levels'
import { relations } from './relations'
import { signIn } from './sign-in'
import { verification } from './verification'
import { webTickets } from './web-tickets'

export const user = area()
  .route('/', account)
  .route('/', captcha)
  .route('/', signIn)
  .route('/', relations)
  .route('/', webTickets)
  .route('/', levels)
  .route('/', growth)
  .route('/', feedback)
  .route('/', verification)
