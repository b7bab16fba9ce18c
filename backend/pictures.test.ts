import { expect, it } from 'vitest'

import { drawPicture, pictures } from './pictures'

const pathOf = (address: string) => address.replace('/uploads/', '')

it('draws every kind of picture, the same one each time', () => {
  const addresses = [
    pictures.pet('dog', 3),
    pictures.person(40),
    pictures.scene('black-cat', 12),
    pictures.product('food', 1),
    pictures.place(7),
    '/uploads/album/12.jpg',
  ]
  for (const address of addresses) {
    const drawing = drawPicture(pathOf(address))
    expect(drawing, address).toMatch(/^<svg .*<\/svg>$/)
    expect(drawing, address).not.toMatch(/NaN|undefined/)
    expect(drawPicture(pathOf(address))).toBe(drawing)
  }
})

it.each([
  '',
  'pets/dragon-1.svg',
  'pets/dog-0.svg',
  'people/dog-1.svg',
  'album/13.jpg',
  'constructor/1.svg',
  'pets/../people/1.svg',
  '../pets/dog-1.svg',
])('knows no picture under "%s"', path => expect(drawPicture(path)).toBeUndefined())
