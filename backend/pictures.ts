import { isAnimal, type Animal } from './drawings/animals'
import { drawPlace } from './drawings/places'
import { drawPerson, drawPet } from './drawings/portraits'
import { drawProduct, isProduct, type Product } from './drawings/products'
import { drawScene } from './drawings/scenes'

interface Drawing {
  w: number
  h: number
  content: string
}

const square = (content: string): Drawing => ({ w: 800, h: 800, content })

/** What the simulated phone has in its album. */
const ALBUM: readonly (readonly [Animal, number])[] = [
  ['cat', 2],
  ['dog', 3],
  ['corgi', 13],
  ['grey-cat', 5],
  ['poodle', 10],
  ['rabbit', 1],
  ['white-dog', 4],
  ['black-cat', 16],
  ['corgi', 6],
  ['white-cat', 15],
  ['hamster', 14],
  ['dog', 17],
]

const KINDS: Record<string, (n: number, name?: string) => Drawing | undefined> = {
  pets: (n, name = '') => (isAnimal(name) ? square(drawPet(name, n)) : undefined),
  people: (n, name) => (name ? undefined : square(drawPerson(n))),
  scenes: (n, name = '') => (isAnimal(name) ? drawScene(name, n) : undefined),
  products: (n, name = '') => (isProduct(name) ? square(drawProduct(name, n)) : undefined),
  places: (n, name) => (name ? undefined : { w: 800, h: 450, content: drawPlace(n) }),
  album: (n, name) => {
    const photo = name ? undefined : ALBUM[n - 1]
    return photo && drawScene(...photo)
  },
}

/** The sample picture under this path ("pets/dog-3.svg"), always the same one, as SVG text. */
export function drawPicture(path: string): string | undefined {
  const [, kind = '', name, number, ending] = /^([a-z]+)\/(?:([a-z-]+)-)?([1-9]\d{0,5})\.(svg|jpg)$/.exec(path) ?? []
  if (!Object.hasOwn(KINDS, kind) || (ending === 'jpg') !== (kind === 'album')) return undefined
  const drawing = KINDS[kind]?.(Number(number), name)
  if (!drawing) return undefined
  const { w, h, content } = drawing
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${w}" height="${h}" viewBox="0 0 ${w} ${h}">${content}</svg>`
}

/** Addresses of sample pictures. Another number gives another picture; what a scene's or place's number shows stands in its list. */
export const pictures = {
  pet: (animal: Animal, n: number) => `/uploads/pets/${animal}-${n}.svg`,
  person: (n: number) => `/uploads/people/${n}.svg`,
  scene: (animal: Animal, n: number) => `/uploads/scenes/${animal}-${n}.svg`,
  product: (thing: Product, n: number) => `/uploads/products/${thing}-${n}.svg`,
  place: (n: number) => `/uploads/places/${n}.svg`,
}
