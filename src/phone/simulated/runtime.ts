import { openFile } from '../browser/files'
import type { AppRuntime, NativeDialogs, PhoneStorage } from '../types'

/** Opens the running app again, as a link from outside does; the detail is that link. */
const REOPEN = 'phone:reopen'

export interface InstalledApp extends AppRuntime {
  packageVersion(): string
}

export function simulatedRuntime(storage: PhoneStorage, dialogs: NativeDialogs, version: string): InstalledApp {
  let launchArguments = ''
  const kept = (key: string, make: () => string) => {
    const known = storage.get(key)
    if (typeof known === 'string') return known
    const made = make()
    storage.set(key, made)
    return made
  }

  return {
    ready: async () => {},
    version: () => version,
    packageVersion: () => (storage.get('package-version') as string | undefined) ?? version,
    deviceId: () => kept('device-id', () => crypto.randomUUID()),
    launchArguments: () => launchArguments,
    onReopen(listener) {
      addEventListener(REOPEN, event => {
        launchArguments = String((event as CustomEvent).detail ?? '')
        listener()
      })
    },
    /** The local backend's packages are records that name their version. */
    async installPackage(path) {
      const { version: installed } = JSON.parse(await (await openFile(path)).text()) as { version: string }
      storage.set('package-version', installed)
    },
    restart: () => location.reload(),
    async openUrl(url) {
      if (/^https?:/i.test(url)) open(url, '_blank', 'noopener')
      else await dialogs.toast({ title: `在系统中打开 ${url}`, duration: 2500 })
    },
    setBadge: count => void (navigator.setAppBadge?.(count) as Promise<void> | undefined)?.catch(() => {}),
    pushClientId: async () => kept('push-client-id', () => `push-${crypto.randomUUID()}`),
  }
}
