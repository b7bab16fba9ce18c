import './album.css'
import { element, phoneLayer } from '../browser/dialogs'
import { openFile } from '../browser/files'
import { browserImages, keepPhotos } from '../browser/images'
import { phone } from '../current'
import { failure } from '../failure'
import { onBackKey } from '../pages/back-key'
import type { Images } from '../types'

const PHOTOS = 12

/** A photo album with a dozen pictures of its own, and a way to the computer's files. */
export function simulatedImages(origin: string): Images {
  const photos = Array.from({ length: PHOTOS }, (_, index) => `${origin}/uploads/album/${index + 1}.jpg`)

  const images = browserImages()

  return {
    ...images,

    async choose(options) {
      const { count, sourceType, onChosen } = options
      const camera = sourceType.includes('camera') && !sourceType.includes('album')
      const chosen = await openAlbum(camera ? photos.toReversed() : photos, camera ? 1 : count, camera ? '拍照' : '照片')
      if (chosen === 'files') return images.choose({ ...options, sourceType: ['album'] })
      onChosen?.()
      return keepPhotos(await Promise.all(chosen.map(fetchPhoto)), options)
    },
  }
}

async function fetchPhoto(url: string): Promise<Blob> {
  const { tempFilePath } = await phone.download({ url })
  return openFile(tempFilePath)
}

function openAlbum(photos: string[], count: number, title: string): Promise<string[] | 'files'> {
  return new Promise((resolve, reject) => {
    const chosen: string[] = []
    const album = element('div', 'phone-album')
    album.setAttribute('role', 'dialog')
    album.setAttribute('aria-label', title)
    const close = (settle: () => void) => {
      letGo()
      album.remove()
      settle()
    }
    const cancel = () => close(() => reject(failure('chooseImage:fail cancel')))
    const letGo = onBackKey(cancel)
    const button = (text: string, run: () => void) => {
      const made = element('button', 'phone-album__button', text)
      made.type = 'button'
      made.onclick = run
      return made
    }
    const done = button('完成', () => close(() => resolve(chosen)))
    const bar = element('div', 'phone-album__bar')
    bar.append(button('取消', cancel), element('strong', '', title), done)

    const grid = element('div', 'phone-album__grid')
    const tiles = photos.map((photo, index) => {
      const tile = element('button', 'phone-album__photo')
      tile.type = 'button'
      tile.setAttribute('aria-label', `照片 ${index + 1}`)
      tile.style.backgroundImage = `url("${photo}")`
      tile.onclick = () => {
        const at = chosen.indexOf(photo)
        if (at >= 0) chosen.splice(at, 1)
        else if (chosen.length < count) chosen.push(photo)
        mark()
      }
      return tile
    })
    const mark = () => {
      tiles.forEach((tile, index) => (tile.textContent = String(chosen.indexOf(photos[index]!) + 1 || '')))
      done.disabled = chosen.length === 0
    }
    mark()
    grid.append(...tiles)
    album.append(
      bar,
      grid,
      button('从电脑选择…', () => close(() => resolve('files'))),
    )
    phoneLayer().append(album)
  })
}
