import { area } from '../http'
import { activityCalls } from './activities'
import { blog } from './blog'
import { foodBrands } from './food-brands'
import { nearbyFriends } from './nearby-friends'

export const discover = area().route('/', activityCalls).route('/', foodBrands).route('/', blog).route('/', nearbyFriends)
