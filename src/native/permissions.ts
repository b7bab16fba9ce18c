import { failure, phone, type PermissionAnswer } from '@/phone'

export type PermissionResultOptions = PermissionAnswer

function plugin() {
  if (!phone.permissions) throw failure('the permission plug-in is not there')
  return phone.permissions
}

export const checkPermissions = (names: string[]): PermissionResultOptions => plugin().check(names)

/** Resolves after the system has asked the user. */
export const requestPermissions = async (names: string[]): Promise<PermissionResultOptions> => plugin().request(names)

/** Opens this app's page in the system settings. */
export const openSystemPermissionPage = (names?: string[]): void => plugin().openSettings(names)
