import { DEFAULT_PET } from '@/utils/pet/profile'
import { trimmed } from '@/utils/text'

/** Where a post or an applicant is: never nearer than the name of the place. */
export interface AdoptionPlace {
  country?: string
  province?: string
  city?: string
  district?: string
  location_name?: string
  address_detail?: string
  latitude?: number | string
  longitude?: number | string
}

/** The texts that explain why only verified users may apply. */
export interface AssuranceSnapshot {
  badgeText?: string
  detailTitle?: string
  detailDescription?: string
  lockTitle?: string
  lockDescription?: string
  ctaText?: string
  benefits?: string[]
}

export interface AdoptionPost extends AdoptionPlace {
  id: number
  pet_name?: string
  photos?: string[]
  remark?: string
  story?: string
  pet_type_id?: number
  pet_type_name?: string
  pet_breed_id?: number
  pet_breed_name?: string
  pet_breed?: string
  age_label?: string
  birth_date?: string
  gender?: string
  /** Missing when the giver didn't say. */
  sterilized?: boolean
  /** In metres. */
  distance?: number | string
  status?: 'active' | 'paused' | 'adopted'
  deleted_at?: string
  create_time?: string
  view_count?: number
  intention_count?: number
  favorite_count?: number
  is_owner?: boolean
  is_favorited?: boolean
  has_applied?: boolean
  require_verified_applicants?: boolean
  assurance_snapshot?: AssuranceSnapshot
  publisher?: { id?: number; nickname?: string; avatar?: string; is_verified?: boolean }
  accepted_intention_id?: number
  adopted_intention_id?: number
}

export interface AdoptionQuestion {
  id: number | string
  question_text?: string
  /** "single", "multi", anything else for a free text. */
  question_type?: string
  is_required?: boolean
  /** A list, a JSON text of a list, or texts between commas. */
  options?: unknown
  placeholder?: string
}

export interface AdoptionConfig {
  questions?: AdoptionQuestion[]
  publishAssurance?: AssuranceSnapshot
}

const ADOPTION_GENDER_META = {
  male: { icon: 'gender-male', label: '公' },
  female: { icon: 'gender-female', label: '母' },
  unknown: { icon: 'gender-unknown', label: '未知' },
}

export const getGenderMeta = (gender?: string) => ADOPTION_GENDER_META[gender === 'male' || gender === 'female' ? gender : 'unknown']

export const coverOf = (post?: AdoptionPost) => post?.photos?.[0] || DEFAULT_PET

/** Breed and age, as far as they are known. */
export const petSubtitle = (post: AdoptionPost | undefined, unknown = '等待沟通') =>
  [post?.pet_breed_name, post?.age_label].filter(Boolean).join(' · ') || unknown

/** The short badge of a post that takes only verified applicants. */
export const assuranceBadge = (post?: AdoptionPost) =>
  post?.require_verified_applicants ? post.assurance_snapshot?.badgeText || '实名申请' : ''

/** Deleted after the adoption: its giver and its adopter may still look at it. */
export const isArchive = (post: AdoptionPost) => Boolean(post.deleted_at) && post.status === 'adopted'

/** Anything but true and false leaves it open. */
export const sterilizedLabel = (sterilized: unknown) => (sterilized === true ? '已绝育' : sterilized === false ? '未绝育' : '')

export const shortPlaceOf = ({ district, city, location_name }: AdoptionPlace) =>
  [district, city, location_name].map(trimmed).find(Boolean) ?? ''

/** The names of a place from large to small, each once. */
export const regionParts = ({ country, province, city, district }: AdoptionPlace) =>
  [country, province, city, district].map(trimmed).filter(Boolean)

export const fullPlaceOf = (place: AdoptionPlace) =>
  [...new Set([trimmed(place.location_name), ...regionParts(place)])].filter(Boolean).join(' · ')
