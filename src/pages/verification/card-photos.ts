import { ref, shallowRef } from 'vue'

import { apiClient } from '@/utils/api/client'
import { currentSession, resolveAuthToken, sessionChanged } from '@/utils/api/session'
import { uploadFileToServer } from '@/utils/api/upload'
import { pickPhoto } from '@/utils/device/photo-picker'
import { useSubmit } from '@/utils/page/submit'
import { firstText } from '@/utils/text'

import { buildOcrError, type CardSide, type IdentityCard, type OcrError, type RecordAnswer, type VerificationRecord } from './record'

export interface OcrAnswer extends RecordAnswer {
  detected_id_number?: string
}

const NO_PHOTOS: Record<CardSide, string> = { front: '', back: '' }

/** Both sides of the user's card, and what the backend read from them. */
export function useCardPhotos(onRead: (card: IdentityCard, record: VerificationRecord) => void) {
  const photos = shallowRef(NO_PHOTOS)
  /** Of the two photos on the screen, and of no others. */
  const card = shallowRef<IdentityCard>()
  const uploadingSide = ref<CardSide>()
  const ocrError = ref<OcrError>()

  async function chooseImage(side: CardSide) {
    const path = await pickPhoto()
    if (path) take(side, path)
  }

  function take(side: CardSide, path: string) {
    show({ ...photos.value, [side]: path })
    if (!photos.value.front || !photos.value.back) return
    uploadingSide.value = side
    void readPhotos()
  }

  function show(chosen: typeof NO_PHOTOS) {
    photos.value = chosen
    card.value = undefined
    ocrError.value = undefined
  }

  /** One at a time: photos that are swapped meanwhile are read afterwards. */
  const { run: readPhotos } = useSubmit(
    async () => {
      const session = currentSession()
      try {
        // Nobody's card is read for whoever signs in meanwhile.
        while (!(await readCard(photos.value))) if (session !== currentSession()) throw sessionChanged()
      } finally {
        uploadingSide.value = undefined
      }
    },
    { done: '识别成功', failed: error => buildOcrError(error).message, logged: 'an identity card could not be read' },
  )

  /** False when the user has swapped a photo meanwhile: what became of the ones before counts for nothing. */
  async function readCard(chosen: typeof NO_PHOTOS): Promise<boolean> {
    const isSwapped = () => photos.value !== chosen
    try {
      const { verification = {}, detected_id_number } = await recognise(chosen, isSwapped)
      if (isSwapped()) return false
      const read: IdentityCard = {
        name: firstText(verification.real_name),
        idNumber: firstText(detected_id_number),
        birth: firstText(verification.birth),
        validPeriod: firstText(verification.valid_period),
      }
      if (!read.name || !read.idNumber) throw new Error()
      card.value = read
      onRead(read, verification)
    } catch (error) {
      if (isSwapped()) return false
      ocrError.value = buildOcrError(error)
      throw error
    }
    return true
  }

  async function recognise({ front, back }: typeof NO_PHOTOS, silentError: () => boolean): Promise<OcrAnswer> {
    if (!(await resolveAuthToken())) throw new Error('请先登录后再进行实名认证')
    const [front_temp_id, back_temp_id] = await Promise.all([uploadIdCardTemp('front', front), uploadIdCardTemp('back', back)])
    if (!front_temp_id || !back_temp_id) throw new Error('请上传身份证正反面照片')
    const ids = { front_temp_id, back_temp_id }
    return (await apiClient.post<OcrAnswer | undefined>('/verification/ocr', ids, true, { silentError })) ?? {}
  }

  return {
    photos,
    card,
    uploadingSide,
    ocrError,
    chooseImage,
    readAgain: () => take('back', photos.value.back),
    resetPhotos: () => show(NO_PHOTOS),
  }
}

async function uploadIdCardTemp(side: CardSide, filePath: string): Promise<string | number | undefined> {
  const photo = { url: '/verification/ocr/upload', filePath, formData: { side } }
  return (await uploadFileToServer<{ temp_id?: string | number } | undefined>(photo))?.temp_id
}
