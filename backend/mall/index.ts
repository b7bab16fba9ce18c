import { area } from '../http'
import { addresses } from './addresses'
import { cart } from './carts'
import { couponCalls } from './coupons'
import { orderCalls } from './order-calls'
import { addSampleOrders } from './order-samples'
import { payments } from './payments'
import { products } from './products'
import { reviewCalls } from './reviews'
import { vip } from './vip'

addSampleOrders()

export const mall = area()
for (const part of [addresses, products, cart, couponCalls, orderCalls, reviewCalls, payments, vip]) mall.route('/', part)
