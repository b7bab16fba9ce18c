import { openApp } from './app'
import { androidPrivacy } from './config/android-privacy'
import { startPhone } from './phone'

await startPhone(androidPrivacy)
await openApp()
