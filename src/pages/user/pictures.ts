import { useAuthStore, type UserInfo } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { PORTRAIT_SIDE } from '@/utils/device/photo-picker'

/** The two pictures of a profile, and how their sheets ask for a new one. */
export const PICTURES = {
  avatar: { title: '更换头像', text: '选择一张清晰可爱的头像图片吧', done: '头像已更新', longestSide: PORTRAIT_SIDE },
  background: { title: '更换背景', text: '为主页挑一张喜欢的背景图', done: '背景已更新', longestSide: undefined },
} as const

export type PictureKind = keyof typeof PICTURES

export async function updateProfile(patch: Partial<UserInfo> | { birthday: string | null }) {
  await apiClient.put('/user/info', patch)
  useAuthStore().updateUserInfo(patch as Partial<UserInfo>)
}
