import { pets, type Pet } from '../pet/pets'

/** The sample pets that have a story here. */
export function petNamed(name: string): Pet {
  const pet = pets.find(one => one.name === name)
  if (!pet) throw new Error(`no sample pet "${name}"`)
  return pet
}

let lastId = 20_000
export const newId = () => (lastId += 1)
