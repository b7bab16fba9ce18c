import { apiClient } from '@/utils/api/client'
import { numberOf } from '@/utils/numbers'
import { fieldsOf, recordsOf } from '@/utils/record'

import type { PetProfile } from './profile'

/** A pet without a name has an empty one. Its id is a number, as in the address of a page. */
export const readPet = (record: Partial<PetProfile> & Pick<PetProfile, 'id'>): PetProfile => ({
  ...record,
  id: numberOf(record.id) ?? record.id,
  name: String(record.name ?? ''),
})

/** All pets that the user owns or helps to care for. */
export async function fetchPets(): Promise<PetProfile[]> {
  const { pets } = fieldsOf(await apiClient.get('/pets'))
  return recordsOf<PetProfile>(pets).map(readPet)
}
