import type { CustomerServiceConfig, SystemAccountConfig } from '../../src/stores/im'
import type { CustomerServiceAssignment } from '../../src/utils/chat/customer-service'
import { area, ok, signedIn } from '../http'
import { AGENT, customerService, systemAccounts } from './accounts'
import './samples'

export const chat = area()

chat.get('/system-config/uni-im/system-account', call => ok<SystemAccountConfig>(call, systemAccounts))
chat.get('/system-config/customer-service', call => ok<CustomerServiceConfig>(call, customerService))

chat.post('/customer-service/assign', signedIn, call => ok<CustomerServiceAssignment>(call, { agentId: AGENT.id, agent: AGENT }))
