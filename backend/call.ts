import type { Context } from 'hono'

import type { User } from './user/users'

export interface Service {
  Variables: { user?: User; token?: string }
}

/** One request, and who sent it if they are signed in. */
export type Call = Context<Service>
