import { computed, reactive, ref } from 'vue'

import { type UserInfo } from '@/stores/auth'
import { uploadAvatarImage } from '@/utils/api/upload'
import { showAppToast } from '@/utils/device/feedback'
import { usePhotoPicker } from '@/utils/device/photo-picker'
import { goBack } from '@/utils/page/leave'
import { useLoaded } from '@/utils/page/loaded'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { firstText } from '@/utils/text'
import { refreshUserInfo } from '@/utils/user/own-record'

import { PICTURES, updateProfile, type PictureKind } from '../pictures'

const DEFAULT_AVATAR = '/static/icons/default-avatar.png'

export const genderOptions = [
  { value: 'unknown', label: '保密' },
  { value: 'male', label: '男' },
  { value: 'female', label: '女' },
]

const draftOf = (user: UserInfo) => ({
  nickname: user.nickname ?? '',
  avatar: user.avatar || DEFAULT_AVATAR,
  background: firstText(user.background, user.background_url, user.cover),
  intro: firstText(user.intro, user.bio, user.signature),
  gender: user.gender || 'unknown',
  birthday: user.birthday ?? '',
})

/** The profile as it is edited. New pictures stay on the phone until the form is saved. */
export function useProfileForm() {
  const draft = reactive(draftOf({}))
  const saved = ref(draftOf({}))
  const picked = reactive<Partial<Record<PictureKind, string>>>({})
  /** While a phone still makes one picture smaller, its user can choose the other. */
  const pickers = reactive({
    avatar: usePhotoPicker(PICTURES.avatar.longestSide),
    background: usePhotoPicker(PICTURES.background.longestSide),
  })

  const { state, reload } = useLoaded(
    async () => {
      const user = await refreshUserInfo()
      if (!user) return undefined
      saved.value = draftOf(user)
      Object.assign(draft, saved.value)
      return user
    },
    () => showAppToast({ title: '获取用户信息失败', type: 'error', icon: 'none' }),
  )
  // After a new sign-in what was typed is still there.
  requireSignIn(() => state.value !== 'ready' && reload(), { once: true })

  const hasChanges = computed(
    () =>
      Boolean(pickers.avatar.preparing || pickers.background.preparing || picked.avatar || picked.background) ||
      Object.entries(saved.value).some(([key, value]) => draft[key as keyof typeof draft] !== value),
  )

  /** A picture that is stored already isn't stored again when a later step fails. */
  async function storePicture(kind: PictureKind) {
    const filePath = picked[kind]
    if (!filePath) return
    draft[kind] = (await uploadAvatarImage(filePath)).url
    picked[kind] = undefined
  }

  const {
    run: send,
    busy: saving,
    leaving,
  } = useSubmit(
    async () => {
      await Promise.all([pickers.avatar.arrived(), pickers.background.arrived()])
      await storePicture('avatar')
      await storePicture('background')
      await updateProfile({ ...draft, birthday: draft.birthday || null })
      saved.value = { ...draft }
    },
    {
      loading: '保存中...',
      done: '保存成功',
      failed: '保存失败，请重试',
      logged: '保存资料失败:',
      leave: () => goBack('/pages/user/profile-edit'),
    },
  )

  const tell = (title: string, type: 'info' | 'warning' = 'info') => void showAppToast({ title, type, icon: 'none' })
  function save() {
    if (!hasChanges.value) return tell('你还没有修改资料')
    if (!draft.nickname.trim()) return tell('请输入昵称', 'warning')
    void send()
  }

  return {
    draft,
    picked,
    pickers,
    state,
    reload,
    hasChanges,
    choosePicture: (kind: PictureKind) => pickers[kind].pick(1, ([filePath]) => (picked[kind] = filePath ?? picked[kind])),
    saving,
    leaving,
    save,
  }
}
