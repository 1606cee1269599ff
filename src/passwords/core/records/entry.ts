import { KovraFault, type Said } from '#passwords/core/KovraFault.ts'
import { isRecord } from '#lib/isRecord.ts'

export const ENTRY_TYPES = ['login', 'card', 'note', 'key', 'totp', 'identity'] as const

export interface EntryField {
  readonly name: string
  readonly value: string
  readonly secret: boolean
}

export interface Entry {
  readonly type: (typeof ENTRY_TYPES)[number]
  readonly title: string
  readonly urls: readonly string[]
  readonly username: string
  readonly password: string
  /** A base32 secret or an otpauth link. */
  readonly totp: string
  readonly notes: string
  readonly fields: readonly EntryField[]
  readonly tags: readonly string[]
  readonly favorite: boolean
}

export const MAX_TITLE = 256
const MAX_LIST = { urls: 32, fields: 64, tags: 32 }
export const ENTRY_KEYS = [
  'type',
  'title',
  'urls',
  'username',
  'password',
  'totp',
  'notes',
  'fields',
  'tags',
  'favorite',
] as const satisfies readonly (keyof Entry)[]
const FIELD_KEYS = ['name', 'value', 'secret']

/** Fills in what is absent; throws a sentence that names the field at fault. */
export function validateEntry(value: unknown): Entry {
  if (!isRecord(value)) throw new Error('entry must be an object')
  const unknown = Object.keys(value).find((key) => !ENTRY_KEYS.some((one) => one === key))
  if (unknown !== undefined) throw new Error(`unknown entry field "${unknown}"`)
  const { type: typeName = 'login' } = value
  const type = ENTRY_TYPES.find((one) => one === typeName)
  if (!type) throw new Error('unknown entry type')
  const [urls, fields, tags] = [list(value, 'urls'), list(value, 'fields'), list(value, 'tags')]
  const favorite = flag(value['favorite'], 'favorite')
  return {
    type,
    title: line(value['title'], 'title', MAX_TITLE),
    urls: urls.map((url, at) => line(url, `url ${at + 1}`, 4096)),
    username: line(value['username'], 'username', 512),
    password: text(value['password'], 'password', 4096),
    totp: line(value['totp'], 'totp', 2048),
    notes: text(value['notes'], 'notes', 20_000),
    fields: fields.map((field, at) => validateField(field, `field ${at + 1}`)),
    tags: tags.map((tag, at) => line(tag, `tag ${at + 1}`, 64)),
    favorite,
  }
}

function validateField(field: unknown, label: string): EntryField {
  if (!isRecord(field)) throw new Error(`${label} must be an object`)
  const unknown = Object.keys(field).find((key) => !FIELD_KEYS.includes(key))
  if (unknown !== undefined) throw new Error(`unknown key "${unknown}" in ${label}`)
  return {
    name: line(field['name'], `${label} name`, 128),
    value: text(field['value'], `${label} value`, 10_000),
    secret: flag(field['secret'], `${label}: secret`),
  }
}

function list(entry: Record<string, unknown>, name: keyof typeof MAX_LIST): readonly unknown[] {
  const { [name]: items = [] } = entry
  if (!Array.isArray(items) || items.length > MAX_LIST[name])
    throw new KovraFault('tooMany', `${name} must be a list of at most ${MAX_LIST[name]}`, {
      inner: partOf(name),
      count: MAX_LIST[name],
    })
  return items
}

function flag(value: unknown, label: string): boolean {
  if (value !== undefined && typeof value !== 'boolean') throw new Error(`${label} must be true or false`)
  return value === true
}

function text(value: unknown, label: string, limit: number): string {
  if (value === undefined) return ''
  if (typeof value !== 'string') throw new Error(`${label} must be text`)
  if (value.length > limit)
    throw new KovraFault('tooLong', `${label} is longer than ${limit} characters`, {
      inner: partOf(label),
      count: limit,
    })
  return value
}

/** "field 2 name" is `partFieldName` with its count. */
function partOf(label: string): Said {
  const [count = 0] = /\d+/.exec(label) ?? []
  const words = label.replace(/\d+/, '').split(/\s+/)
  return {
    code: `part${words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join('')}`,
    slots: { count },
  }
}

/** Line breaks and other control characters become a blank. */
const line = (value: unknown, label: string, limit: number) =>
  text(value, label, limit)
    .replace(/[\p{Cc}\p{Zl}\p{Zp}]+/gu, ' ')
    .trim()
