import { area, caller, ok, signedIn } from '../http'

export const vip = area()

vip.get('/vip/status', signedIn, call => ok(call, { isVip: caller(call).isVip }))
