import { failure } from '../failure'
import type { Images } from '../types'
import { keepFile } from './files'

/** Opens the browser's file dialog; the photos come back in the order in which they were chosen. */
export function pickFiles(count: number, camera: boolean): Promise<File[]> {
  return new Promise((resolve, reject) => {
    const field = document.createElement('input')
    field.type = 'file'
    field.accept = 'image/*'
    field.multiple = count > 1
    if (camera) field.capture = 'environment'
    field.onchange = () => resolve([...(field.files ?? [])].slice(0, count))
    field.oncancel = () => reject(failure('chooseImage:fail cancel'))
    field.click()
  })
}

export const browserImages = (): Images => ({
  async choose({ count, sourceType }) {
    const files = await pickFiles(count, sourceType.length === 1 && sourceType[0] === 'camera')
    return { tempFilePaths: files.map(keepFile) }
  },

  async preview({ urls, current = 0 }) {
    const { showImagePreview } = await import('./preview')
    const index = typeof current === 'number' ? current : urls.indexOf(current)
    showImagePreview({ images: urls, startPosition: Math.max(0, index), teleport: '#phone' })
  },
})
