import { area, ok, signedIn } from '../http'
import { AGENT, customerService, systemAccounts } from './accounts'
import './samples'

export const chat = area()

chat.get('/system-config/uni-im/system-account', call => ok(call, systemAccounts))
chat.get('/system-config/customer-service', call => ok(call, customerService))

chat.post('/customer-service/assign', signedIn, call => ok(call, { agentId: AGENT.id, agent: AGENT }))
