/** A pet as the backend sends it, the user's own or one that its owner shares. */
export interface PetProfile {
  id: number
  name: string
  avatar?: string
  /** The type's name, as in "狗狗"; never a type id. */
  type?: string
  breed?: string
  gender?: string
  /** YYYY-MM-DD; a birthday known only to the year or month is its first day. */
  birth_date?: string
  birth_date_precision?: 'year' | 'month' | 'day'
  age?: number
  weight?: number | string
  weight_unit?: string | { symbol?: string; name?: string }
  weight_unit_symbol?: string
  /** The viewer's relation to the pet; absent or empty: the user's own. */
  collaboration_role?: string
}
