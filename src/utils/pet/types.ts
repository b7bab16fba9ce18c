import { now } from '@/phone'
import { trimmed } from '@/utils/text'

interface PetBreed {
  id: number | string
  name: string
  /** Only on breeds that the breed check has added. */
  description?: string
}
export type NewBreed = Partial<PetBreed> & Pick<PetBreed, 'name'>

/** One entry of the type catalogue. `name` is what a pet is saved with, `displayName` what the chip says. */
export interface PetTypeOption {
  id: number | string
  key: string
  name: string
  displayName: string
  emoji: string
  breeds: PetBreed[]
}

export interface BackendPetType {
  id?: number | string
  name?: string
  breeds?: ({ id?: number | string; name?: string } | string)[]
}

interface PetTypeRow {
  key: string
  displayName: string
  emoji: string
  /** A type name that contains one of these is of this row. */
  aliases: string[]
  breeds: string[]
}

export const defaultPetTypes: PetTypeRow[] = [
  {
    key: 'dog',
    displayName: '狗狗',
    emoji: '🐶',
    aliases: ['狗', '狗狗', '犬', '犬类'],
    breeds: ['中华田园犬', '柯基', '金毛', '拉布拉多', '柴犬', '泰迪', '边境牧羊犬', '其它'],
  },
  {
    key: 'cat',
    displayName: '猫猫',
    emoji: '🐱',
    aliases: ['猫', '猫咪', '猫猫'],
    breeds: ['中华田园猫', '英短', '美短', '布偶', '橘猫', '暹罗', '缅因', '其它'],
  },
  { key: 'rabbit', displayName: '兔兔', emoji: '🐰', aliases: ['兔', '兔兔', '兔子'], breeds: ['垂耳兔', '侏儒兔', '狮子兔', '其它'] },
  { key: 'bird', displayName: '鸟', emoji: '🐦', aliases: ['鸟', '鸟类', '鹦鹉'], breeds: ['虎皮鹦鹉', '玄凤鹦鹉', '文鸟', '其它'] },
  {
    key: 'other',
    displayName: '其它',
    emoji: '🐾',
    aliases: ['其他', '其它', '其他宠物'],
    breeds: ['仓鼠', '龙猫', '刺猬', '乌龟', '其它'],
  },
]

const OTHER_BREEDS = new Set(['其它', '其他'])

const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

export function resolvePetTypeKey(name: unknown): string {
  const text = trimmed(name)
  return defaultPetTypes.find(({ aliases }) => aliases.some(alias => text.includes(alias)))?.key ?? 'other'
}

function readBreeds(breeds: NonNullable<BackendPetType['breeds']>, idPrefix: string): PetBreed[] {
  return breeds
    .map((breed, index) => {
      const { id, name } = typeof breed === 'string' ? { id: undefined, name: breed } : breed
      return { id: id ?? `${idPrefix}-${index}`, name: trimmed(name) }
    })
    .filter(({ name }) => name)
}

/** The built-in types first, each with the backend's entry where there is one; then what else the backend knows. */
export function buildTypeOptions(backendTypes: BackendPetType[] = []): PetTypeOption[] {
  const left = [...backendTypes]
  const builtIn = defaultPetTypes.map(({ key, displayName, emoji, breeds }): PetTypeOption => {
    const at = left.findIndex(type => resolvePetTypeKey(type.name) === key)
    const [known] = at < 0 ? [] : left.splice(at, 1)
    return {
      id: known?.id ?? key,
      key,
      name: trimmed(known?.name) || displayName,
      displayName,
      emoji,
      breeds: readBreeds(known?.breeds?.length ? known.breeds : breeds, key),
    }
  })
  const others = left.map((type, n): PetTypeOption => {
    const name = trimmed(type.name)
    const breeds = Array.isArray(type.breeds) ? readBreeds(type.breeds, `custom-${n}`) : [{ id: `custom-${n}-other`, name: '其它' }]
    return { id: type.id ?? `custom-${n}`, key: `custom-${type.id ?? n}`, name, displayName: name, emoji: '🐾', breeds }
  })
  return [...builtIn, ...others].filter(({ name }) => name)
}

/** The breeds to choose from: each once, and one "other" at the end. */
export function currentBreedOptions({ key, breeds }: PetTypeOption): PetBreed[] {
  const options = breeds.filter(({ name }, index) => !OTHER_BREEDS.has(name) && breeds.findIndex(one => same(one.name, name)) === index)
  return [...options, breeds.find(({ name }) => OTHER_BREEDS.has(name)) ?? { id: `${key}-other`, name: '其它' }]
}

/** The entry that a stored type name stands for; the first one for none. */
export function findTypeOption(types: PetTypeOption[], typeName: unknown): PetTypeOption {
  const text = trimmed(typeName)
  const key = text ? resolvePetTypeKey(text) : types[0]!.key
  return types.find(({ name }) => name === text) ?? types.find(option => option.key === key)!
}

/** The catalogue with this breed in the given type; one that is known by id or name takes the new fields. */
export function upsertBreedOption(types: PetTypeOption[], typeId: PetTypeOption['id'], breed: NewBreed): PetTypeOption[] {
  const name = trimmed(breed.name)
  if (!name) return types
  return types.map(type => {
    if (String(type.id) !== String(typeId)) return type
    const known = type.breeds.find(one => String(one.id) === String(breed.id) || same(one.name, name))
    const added: PetBreed = { id: `${type.key}-breed-${now()}`, description: '', ...known, ...breed, name }
    return { ...type, breeds: known ? type.breeds.map(one => (one === known ? added : one)) : [...type.breeds, added] }
  })
}
