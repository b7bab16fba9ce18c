import { openApp } from './app'
import { androidPrivacy } from './config/android-privacy'
import { startPhone } from './phone'

async function start() {
  if (!('toSorted' in [])) await import('./older')
  // Real phones, which a production build is for, ask by themselves.
  await startPhone(import.meta.env.MODE === 'production' ? undefined : androidPrivacy)
  await openApp()
}

void start()
