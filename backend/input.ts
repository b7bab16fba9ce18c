import type { Call } from './call'
import { notFound, refuse } from './refusal'
import { DAY, ZONE } from './times'

export type Input = Record<string, unknown>

/** Leaves out what would fail whoever reads it: gaps in lists, and what keeps a record from turning into text. */
const readable = (key: string, value: unknown) =>
  key === 'toString' ? undefined : Array.isArray(value) ? value.filter(one => one !== null) : value

/** The JSON body as a record; a body that is none counts as empty. */
export async function bodyOf(call: Call): Promise<Input> {
  const body: unknown = await call.req
    .text()
    .then(text => JSON.parse(text, readable))
    .catch(() => null)
  return typeof body === 'object' && body !== null && !Array.isArray(body) ? (body as Input) : {}
}

export interface TextRule {
  name: string
  min?: number
  max?: number
}

export function textOf(value: unknown, { name, min = 0, max = 500 }: TextRule): string {
  const text = typeof value === 'string' ? value.trim() : ''
  if (text.length < min) refuse(400, 'INVALID_INPUT', text ? `${name}太短了` : `请填写${name}`)
  if (text.length > max) refuse(400, 'INVALID_INPUT', `${name}不能超过${max}个字`)
  return text
}

/** The phone number in "138 0000 0001", "+8613800000001" or digits at full width; nothing for any other text. */
export const mobileIn = (text = '') => /^(?:\+?86)?(1\d{10})$/.exec(text.normalize('NFKC').replace(/[\s-]/g, ''))?.[1]

interface NumberRule {
  name: string
  min?: number
  max?: number
}

export function numberOf(value: unknown, { name, min = 0, max = 999_999 }: NumberRule): number {
  const number = value === '' || value === null || typeof value === 'boolean' ? Number.NaN : Number(value)
  if (!Number.isFinite(number)) refuse(400, 'INVALID_INPUT', `请填写${name}`)
  if (number < min || number > max) refuse(400, 'INVALID_INPUT', `${name}应在${min}到${max}之间`)
  return number
}

export function oneOf<const Choice>(value: unknown, choices: readonly Choice[], name: string): Choice {
  return choices.find(choice => choice === value) ?? refuse(400, 'INVALID_INPUT', `${name}不正确`)
}

/** A day of the calendar as "YYYY-MM-DD". */
export function dayOf(value: unknown, name: string): string {
  const day = String(value ?? '')
  const date = new Date(`${day}T00:00:00Z`)
  const exists = /^\d{4}-\d{2}-\d{2}$/.test(day) && !Number.isNaN(date.getTime()) && date.toISOString().startsWith(day)
  return exists ? day : refuse(400, 'INVALID_INPUT', `${name}不正确`)
}

/** A day on which somebody may have been born. Where the user lives it can be tomorrow already. */
export function bornOn(value: unknown, name: string): string {
  const day = dayOf(value, name)
  return new Date(day).getTime() < Date.now() + DAY ? day : refuse(400, 'INVALID_INPUT', `${name}不正确`)
}

/** A moment in ms, from a text with a zone or from local time without one. */
export function momentOf(value: unknown, name: string): number {
  const text = String(value ?? '').replace(' ', 'T')
  const hasZone = /(Z|[+-]\d{2}:?\d{2})$/.test(text)
  const moment = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}/.test(text) ? new Date(hasZone ? text : text + ZONE).getTime() : Number.NaN
  return Number.isNaN(moment) ? refuse(400, 'INVALID_INPUT', `${name}不正确`) : moment
}

/** A positive whole number from the path, the query or the body. */
export function idOf(value: unknown): number {
  const id = Number(value)
  return Number.isInteger(id) && id > 0 ? id : notFound()
}

function cut<Item>(list: readonly Item[], asked: string | undefined, wantedSize: string | undefined, most: number) {
  const page = Math.max(1, Math.trunc(Number(asked)) || 1)
  const size = Math.min(most, Math.max(1, Math.trunc(Number(wantedSize)) || 20))
  return { items: list.slice((page - 1) * size, page * size), page, size, pages: Math.ceil(list.length / size) }
}

/** An answer with one page of a list. */
export type Paged<Answer> = Answer & { pagination: { page: number; limit: number; total: number; pages: number } }

/** One page of a list, as most lists answer it. */
export function pageOf<Item>(call: Call, list: readonly Item[], most = 100) {
  const { items, page, size: limit, pages } = cut(list, call.req.query('page'), call.req.query('limit'), most)
  return { items, pagination: { page, limit, total: list.length, pages } }
}

/** One page of a list of health records, which counts under other names. */
export function recordPageOf<Item>(call: Call, list: readonly Item[], most = 200) {
  const { items, page, size: pageSize, pages: totalPages } = cut(list, call.req.query('page'), call.req.query('pageSize'), most)
  return { items, pagination: { page, pageSize, total: list.length, totalPages } }
}
