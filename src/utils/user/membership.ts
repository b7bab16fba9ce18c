import { getNativePlatformKey, getPlatformLabel, isAppPlatform, isWeixinMiniProgram } from '@/utils/device/platform'

/** Platforms on which a membership can be bought, by their keys; without a list each runtime has its own rule. */
export type VipPlatforms = string[] | undefined

export function resolveVipPlatformAllowed(platforms: VipPlatforms, byDefault = true): boolean {
  if (!Array.isArray(platforms)) return byDefault
  return platforms.includes(getNativePlatformKey() || '-')
}

export const formatVipPlatforms = (platforms: VipPlatforms = []) => platforms.map(key => getPlatformLabel(key)).join('、')

/** The mini-program and the apps can take a payment. */
export const canSellMembership = () => isWeixinMiniProgram() || isAppPlatform()
