import { phone } from '@/phone'

/** Puts a picture from the web into the phone's album; `failed` is what a missing one is told as. */
export async function saveImageToAlbum(url: string, failed: string) {
  const { statusCode, tempFilePath } = await phone.download({ url })
  if (statusCode < 200 || statusCode > 299 || !tempFilePath) throw new Error(failed)
  await phone.images.saveToAlbum({ filePath: tempFilePath })
}
