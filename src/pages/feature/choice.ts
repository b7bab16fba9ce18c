import { toNumber } from '@/utils/numbers'
import { recordsOf } from '@/utils/record'
import { trimmed } from '@/utils/text'

/** A feature that the backend offers. */
export interface FeatureItem {
  /** 0 for one that can't be chosen. */
  id: number
  name?: string
  description?: string
  icon?: string
  icon_background?: string
  key?: string
  target_type?: string
  target_value?: string
  region_access_open?: boolean
  quick_action_supported?: boolean
  quick_action_support_text?: string
  metadata?: { icon_background?: string; quick_action_default_display_mode?: string; quick_action_display_mode?: string }
}

export interface FeatureSection {
  id?: number | string
  name?: string
  items: FeatureItem[]
}

export type DisplayMode = 'full' | 'compact'
/** The features of the quick sheet by their ids, each with how it lies there. */
export type Choice = ReadonlyMap<number, DisplayMode>

export const LIMITS: Record<DisplayMode, number> = { full: 4, compact: 8 }
const OTHER: Record<DisplayMode, DisplayMode> = { full: 'compact', compact: 'full' }

export const normalizeDisplayMode = (value: unknown): DisplayMode =>
  /^(full([_-]width)?|single)$/i.test(trimmed(value)) ? 'full' : 'compact'

export const countOf = (choice: Choice, mode: DisplayMode) => [...choice.values()].filter(chosen => chosen === mode).length
export const hasRoom = (choice: Choice, mode: DisplayMode) => countOf(choice, mode) < LIMITS[mode]
export const isFull = (choice: Choice) => !hasRoom(choice, 'full') && !hasRoom(choice, 'compact')

/** How a feature joins the sheet: as it would like to, else in the other way. */
export function modeFor({ metadata }: FeatureItem, choice: Choice): DisplayMode {
  const wanted = normalizeDisplayMode(metadata?.quick_action_default_display_mode || metadata?.quick_action_display_mode)
  return hasRoom(choice, wanted) ? wanted : OTHER[wanted]
}

const readId = (value: unknown) => {
  const id = toNumber(value)
  return Number.isSafeInteger(id) && id > 0 ? id : 0
}

/** What is open in the user's region. */
export const readSections = (sections: unknown): FeatureSection[] =>
  recordsOf<FeatureSection>(sections)
    .map(section => ({
      ...section,
      items: recordsOf<FeatureItem>(section.items)
        .filter(item => item.region_access_open !== false)
        .map(item => ({ ...item, id: readId(item.id) })),
    }))
    .filter(({ items }) => items.length)

interface Preference {
  feature_item_id?: unknown
  featureItemId?: unknown
  id?: unknown
  display_mode?: unknown
  displayMode?: unknown
}

/** What was stored, less what isn't offered any more. */
export function readChoice(preferences: Preference[], sections: FeatureSection[]): Choice {
  const offered = new Set(sections.flatMap(({ items }) => items.map(({ id }) => id)))
  const stored = preferences.map(
    ({ feature_item_id, featureItemId, id, display_mode, displayMode }) =>
      [readId(feature_item_id ?? featureItemId ?? id), normalizeDisplayMode(display_mode ?? displayMode)] as const,
  )
  return new Map(stored.filter(([id]) => id && offered.has(id)))
}

/** In the order of the page, whatever was tapped first. */
export const asPreferences = (choice: Choice, sections: FeatureSection[]) =>
  sections.flatMap(({ items }) =>
    items.filter(({ id }) => choice.has(id)).map(({ id }) => ({ feature_item_id: id, display_mode: choice.get(id)! })),
  )

export const tagOf = ({ quick_action_supported, quick_action_support_text }: FeatureItem) =>
  quick_action_supported === false ? quick_action_support_text || '暂不支持' : ''
