import { area } from '../http'
import { agreementPages } from './agreements'
import { adoptionFollowups } from './followups'
import { adoptionIntentions } from './intentions'
import { adoptionPosts } from './posts'
import './samples'
import './notices'

export const adoption = area()
  .route('/', adoptionPosts)
  .route('/', adoptionIntentions)
  .route('/', adoptionFollowups)
  .route('/', agreementPages)
