import { expect, it } from 'vitest'
import { draw } from './draw'
import { icons } from './icons'

it('finds the drawing of every icon', () => {
  for (const entries of Object.values(icons)) {
    for (const entry of Object.values(entries)) expect(() => draw(entry)).not.toThrow()
  }
})
