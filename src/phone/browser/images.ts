import { failure } from '../failure'
import { lateScript } from '../pages/late-sheet'
import type { ImageChoice, Images } from '../types'
import { dropFile, keepFile } from './files'

/** Where a picture is gone its place stays empty, without the browser's sign for it. */
export function hideLostPictures() {
  const show = (visibility: string) => (event: Event) => {
    if (event.target instanceof HTMLImageElement) event.target.style.visibility = visibility
  }
  document.addEventListener('error', show('hidden'), true)
  // Another picture may take its place.
  document.addEventListener('load', show(''), true)
}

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
/** The short side keeps at least this share of it: the text of a long screenshot stays legible. */
const SLIMMEST = 9 / 16
/** iPhones draw nothing on a larger canvas. */
const MOST_PIXELS = 16_000_000
const SMALL_FILE = 300 * 1024

type Fit = Pick<ImageChoice, 'sizeType' | 'longestSide'>

const kept: string[] = []

/** Gives the chosen photos their paths; "compressed" ones are made fit for sending, and those that can't be are left out. */
export async function keepPhotos(photos: Blob[], { sizeType = [], longestSide }: Fit = {}) {
  const tempFilePaths: string[] = []
  // One by one: nine decoded photos at once would fill a phone's memory.
  for (const photo of photos) {
    const fit = sizeType.includes('compressed') ? await compressed(photo, longestSide) : photo
    if (fit) tempFilePaths.push(keepFile(fit))
  }
  kept.push(...tempFilePaths)
  return { tempFilePaths, unreadable: photos.length - tempFilePaths.length }
}

/**
 * Photos of a phone's camera weigh many megabytes and tell where they were taken, which a newly drawn one doesn't. GIFs
 * move, and small drawings weigh little: they stay as they are. Nothing when it is no picture that the browser knows.
 */
async function compressed(photo: Blob, longestSide = LONGEST_SIDE): Promise<Blob | undefined> {
  const mayStay = /^image\/(png|webp)$/.test(photo.type)
  const picture = new Image()
  const address = URL.createObjectURL(photo)
  try {
    picture.src = address
    await picture.decode()
    if (photo.type === 'image/gif' || (mayStay && photo.size <= SMALL_FILE)) return photo
    const made = await drawSmaller(picture, longestSide)
    return made && (!mayStay || made.size < photo.size) ? made : photo
  } catch {
    return undefined
  } finally {
    URL.revokeObjectURL(address)
  }
}

function drawSmaller(picture: HTMLImageElement, longestSide: number): Promise<Blob | null> {
  const { naturalWidth: width, naturalHeight: height } = picture
  const fits = longestSide * Math.max(1 / Math.max(width, height), SLIMMEST / Math.min(width, height))
  const scale = Math.min(1, fits, Math.sqrt(MOST_PIXELS / (width * height)))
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
  async choose({ count, sourceType, onChosen, ...fit }) {
    const photos = await pickFiles(count, sourceType.length === 1 && sourceType[0] === 'camera')
    onChosen?.()
    return keepPhotos(photos, fit)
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
