import { area } from '../http'
import { commentCalls } from './comment-calls'
import { communityCalls } from './community-calls'
import { diaryCalls } from './diary-calls'
import { postCalls } from './post-calls'
import { reports } from './reports'
import { writing } from './writing'

const parts = [postCalls, writing, commentCalls, communityCalls, diaryCalls, reports]

export const community = area()
for (const part of parts) community.route('/', part)
