import { area } from '../http'
import { analytics } from './analytics'
import { announcements } from './announcements'
import { features } from './features'
import { loading } from './loading'
import { quickActions } from './quick-actions'
import { shareLinks } from './share-links'
import { appUpdate } from './update'

export const app = area()
for (const part of [analytics, announcements, features, loading, quickActions, shareLinks, appUpdate]) app.route('/', part)
