/** The page before a reload gives its phone free a moment later, in ms. */
const FREED = 500

/**
 * A phone runs an app only once, so a tab that opens beside another one is a second phone, "android-2", with a storage of its
 * own: two people can sit side by side. It stays the same phone over reloads.
 */
export async function takePhone(name: string): Promise<string> {
  if (!('locks' in navigator)) return name
  const remembered = `phone-of-tab:${name}`
  let unit = sessionStorage.getItem(remembered) ?? name
  for (let number = 2; !(await take(unit)); number += 1) unit = `${name}-${number}`
  sessionStorage.setItem(remembered, unit)
  return unit
}

/** True when it was free; the tab keeps it until it is closed. */
const take = (unit: string) =>
  new Promise<boolean>(resolve => {
    const hold = () => {
      resolve(true)
      return new Promise(() => {})
    }
    navigator.locks.request(`phone:${unit}`, { signal: AbortSignal.timeout(FREED) }, hold).catch(() => resolve(false))
  })
