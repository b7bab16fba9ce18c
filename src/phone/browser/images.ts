import { failure } from '../failure'
import { lateScript } from '../pages/late-sheet'
import type { Images } from '../types'
import { dropFile, keepFile } from './files'

/** Opens the browser's file dialog; the photos come back in the order in which they were chosen. */
function pickFiles(count: number, camera: boolean): Promise<File[]> {
  const field = document.createElement('input')
  field.type = 'file'
  field.accept = 'image/*'
  field.multiple = count > 1
  field.hidden = true
  if (camera) field.capture = 'environment'
  // iPhones forget a field that stands nowhere while its user still looks for photos, and never tell of them.
  document.body.append(field)
  return new Promise<File[]>((resolve, reject) => {
    field.onchange = () => resolve([...(field.files ?? [])].slice(0, count))
    field.oncancel = () => reject(failure('chooseImage:fail cancel'))
    field.click()
  }).finally(() => field.remove())
}

const LONGEST_SIDE = 1920
const SMALL_FILE = 300 * 1024

const kept: string[] = []

/** Gives the chosen photos their paths; "compressed" ones are made fit for sending. */
export async function keepPhotos(photos: Blob[], sizeType: string[] = []) {
  const tempFilePaths: string[] = []
  // One by one: nine decoded photos at once would fill a phone's memory.
  for (const photo of photos) tempFilePaths.push(keepFile(sizeType.includes('compressed') ? await compressed(photo) : photo))
  kept.push(...tempFilePaths)
  return { tempFilePaths }
}

/** Photos of a phone's camera weigh many megabytes. What is small, moves or can't be decoded stays as it is. */
async function compressed(photo: Blob): Promise<Blob> {
  const common = /^image\/(jpeg|png|webp)$/.test(photo.type)
  if (photo.type === 'image/gif' || (common && photo.size <= SMALL_FILE)) return photo
  const address = URL.createObjectURL(photo)
  try {
    const picture = new Image()
    picture.src = address
    await picture.decode()
    const made = await drawSmaller(picture)
    return made && (!common || made.size < photo.size) ? made : photo
  } catch {
    return photo
  } finally {
    URL.revokeObjectURL(address)
  }
}

function drawSmaller(picture: HTMLImageElement): Promise<Blob | null> {
  const { naturalWidth: width, naturalHeight: height } = picture
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  const pen = canvas.getContext('2d')
  if (!pen) return Promise.resolve(null)
  // JPEG knows no transparency: without a ground it would turn black.
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return new Promise(resolve => canvas.toBlob(resolve, 'image/jpeg', 0.85))
}

export const browserImages = (): Images => ({
  async choose({ count, sizeType, sourceType, onChosen }) {
    const photos = await pickFiles(count, sourceType.length === 1 && sourceType[0] === 'camera')
    onChosen?.()
    return keepPhotos(photos, sizeType)
  },

  forget() {
    for (const path of kept.splice(0)) dropFile(path)
  },

  async preview({ urls, current = 0 }) {
    const viewer = await lateScript(() => import('./preview'))
    viewer?.showPhotos(urls, Math.max(0, typeof current === 'number' ? current : urls.indexOf(current)))
  },

  async saveToAlbum({ filePath }) {
    const link = document.createElement('a')
    link.href = filePath
    link.download = 'pawlyra.jpg'
    link.click()
  },
})
