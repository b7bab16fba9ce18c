import { area } from '../http'
import { commentCalls } from './comment-calls'
import { postCalls } from './post-calls'
import { reports } from './reports'

export const community = area().route('/', postCalls).route('/', commentCalls).route('/', reports)
