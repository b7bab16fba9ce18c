import { checkPermissions, requestPermissions } from '@/native/permissions'
import { log, phone, words, type Images } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import { showAppActionSheet, showAppToast } from './feedback'
import { askUser, offerSystemSettings } from './permission-dialogs'
import { detectRuntimePlatform, isAndroidApp, isAppPlatform, type RuntimePlatform } from './platform'

type MediaSource = 'album' | 'camera'
export type ImagePickResult = Awaited<ReturnType<Images['choose']>>

interface ChooserOptions {
  count: number
  sizeType?: string[]
  /** The user's choice takes its place. */
  sourceType?: string[]
  longestSide?: number
  onChosen?(): void
}

export const IMAGE_SOURCE_OPTIONS: readonly { key: MediaSource; label: string }[] = [
  { key: 'album', label: '从相册选择' },
  { key: 'camera', label: '拍照' },
]

const albumOfAndroid = () => [isAndroid13OrLater() ? 'android.permission.READ_MEDIA_IMAGES' : 'android.permission.READ_EXTERNAL_STORAGE']
const cameraOfAndroid = () => ['android.permission.CAMERA']

/** What the systems call the permissions; a runtime that isn't listed asks for nothing. */
const MEDIA_PERMISSIONS: Record<MediaSource, Partial<Record<RuntimePlatform, () => string[]>>> = {
  album: { 'app-android': albumOfAndroid, app: albumOfAndroid, 'app-ios': () => ['photo'] },
  camera: {
    'app-android': cameraOfAndroid,
    app: cameraOfAndroid,
    'app-ios': () => ['camera'],
    'app-harmony': () => ['ohos.permission.CAMERA'],
  },
}

const MEDIA_PERMISSION_RATIONALES: Record<MediaSource, string> = {
  album: '为了上传宠物或用户的头像照片，Pawlyra需要相册读取权限。我们不会用于其他目的，仅用于你在App中的展示和备份。',
  camera: '为了拍摄宠物或用户的头像照片，Pawlyra需要相机权限。我们不会用于其他目的，仅用于你在App中的展示和备份',
}

const PERMISSION_DENIED: Record<MediaSource, string> = {
  album: '选择图片需要相册权限，请前往系统设置开启后重试。',
  camera: '拍照需要相机权限，请前往系统设置开启后重试。',
}

/** Lets the user pick photos or take one; null when they stepped back or the phone refused, which they know by then. */
export async function chooseImageWithPermission(options: ChooserOptions): Promise<ImagePickResult | null> {
  const auth = useAuthStore()
  const user = auth.userInfo?.id
  const source = await pickImageSource()
  if (!source || !(await ensureMediaPermission(source))) return null
  try {
    const chosen = await phone.images.choose({ ...options, sourceType: [source] })
    // Making them smaller takes a while: they are nothing for whoever has signed in since.
    if (auth.userInfo && auth.userInfo.id !== user) return null
    const { unreadable } = chosen
    if (unreadable) void showAppToast({ title: `${unreadable} 张照片无法读取，请换成 JPG 或 PNG 格式`, type: 'warning', duration: 3000 })
    return chosen
  } catch (error) {
    const reason = words(error)
    log.info('chooseImage fail full err =', reason)
    const cancelled = /cancel|resultcode is wrong/i.test(reason)
    if (isAndroidApp() && !cancelled && /permission|denied/i.test(reason)) {
      await showPermissionDeniedModal(source, resolveMediaPermissions(source, detectRuntimePlatform()))
    }
    return null
  }
}

async function pickImageSource(): Promise<MediaSource | undefined> {
  const sheet = showAppActionSheet({ itemList: IMAGE_SOURCE_OPTIONS.map(({ label }) => label) })
  const tapIndex = await sheet.then(
    answer => answer.tapIndex,
    () => -1,
  )
  return IMAGE_SOURCE_OPTIONS[tapIndex]?.key
}

/** True when the app may use that source now; otherwise the user has been told. */
export async function ensureMediaPermission(source: MediaSource): Promise<boolean> {
  if (!isAppPlatform()) return true
  const names = resolveMediaPermissions(source, detectRuntimePlatform())
  if (!names.length || (await allGranted(names, checkPermissions, 'checkPermissions'))) return true
  if (isAndroidApp() && !(await showPermissionRationaleModal(source))) return false
  if (await allGranted(names, requestPermissions, 'requestPermissions')) return true
  await showPermissionDeniedModal(source, names)
  return false
}

type Answer = { allGranted: boolean }

async function allGranted(names: string[], ask: (names: string[]) => Answer | Promise<Answer>, what: string): Promise<boolean> {
  try {
    return (await ask(names)).allGranted
  } catch (error) {
    log.warn(`${what} failed`, error)
    return false
  }
}

/** Android users hear what for before the system asks. */
const showPermissionRationaleModal = (source: MediaSource) =>
  askUser({ title: '权限申请说明', content: MEDIA_PERMISSION_RATIONALES[source], confirmText: '继续' })

export const showPermissionDeniedModal = (source: MediaSource, names: string[]) => offerSystemSettings(PERMISSION_DENIED[source], names)

export const resolveMediaPermissions = (source: MediaSource, runtime: RuntimePlatform): string[] =>
  MEDIA_PERMISSIONS[source][runtime]?.() ?? []

/** From version 13 on, Android has permissions of their own for pictures and notifications. */
export function isAndroid13OrLater(): boolean {
  try {
    const { osVersion, system } = phone.device.system()
    return Number(/\d+/.exec(osVersion || system || '')?.[0]) >= 13
  } catch (error) {
    log.warn('getSystemInfoSync failed', error)
    return false
  }
}
