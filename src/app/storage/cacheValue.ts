import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

/**
 * Marks an object that stands for something JSON has no word for, with the thing itself under "v". Fetched data that has
 * such a field of its own is wrapped once more, so it can't pass for anything else.
 */
const TAG = '\0t'

const DEEPEST = 64

type Fields = Record<string, unknown>

/** JSON that also keeps big integers, bytes, dates, maps and sets. Refuses what it couldn't give back as it was. */
export function encodeCacheValue(value: unknown): string {
  return JSON.stringify(encode(value, []))
}

export function decodeCacheValue(text: string): unknown {
  return decodeParsed(JSON.parse(text))
}

/** `around` holds the objects that the value lies in. What JSON can write as it is comes back as it is. */
function encode(value: unknown, around: object[]): unknown {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return value
    case 'number':
      if (Object.is(value, -0)) return tagged('num', '-0')
      return Number.isFinite(value) ? value : tagged('num', String(value))
    case 'bigint':
      return tagged('big', String(value))
    case 'undefined':
      return { [TAG]: 'undef' }
    case 'function':
    case 'symbol':
      return refuse(`a ${typeof value}`)
    case 'object':
      if (value === null) return null
  }
  if (around.length >= DEEPEST) refuse('data nested this deep')
  if (around.includes(value)) refuse('a cycle')
  around.push(value)
  const encoded = encodeObject(value, (item) => encode(item, around))
  around.pop()
  return encoded
}

function encodeObject(value: object, inner: (item: unknown) => unknown): unknown {
  if (Array.isArray(value)) return replaceItems(value, inner, () => [...value])
  const kind: unknown = Object.getPrototypeOf(value)
  if (kind === Object.prototype || kind === null) {
    const fields = replaceFields(value as Fields, inner, () => ({ ...value }))
    return Object.hasOwn(value, TAG) ? tagged('obj', fields) : fields
  }
  if (value instanceof Uint8Array) return tagged('u8', bytesToHex(value))
  if (value instanceof Date) return tagged('date', inner(value.getTime()))
  if (value instanceof Map)
    return tagged(
      'map',
      Array.from(value, (pair) => pair.map(inner)),
    )
  if (value instanceof Set) return tagged('set', Array.from(value, inner))
  return refuse('a class instance')
}

function tagged(tag: string, v: unknown): Fields {
  return { [TAG]: tag, v }
}

function refuse(what: string): never {
  throw new TypeError(`cannot keep ${what} in the cache`)
}

/** Turns the marks back, within the value itself: it must come fresh from JSON.parse. */
export function decodeParsed(value: unknown, depth = 0): unknown {
  if (typeof value !== 'object' || value === null) return value
  // A snapshot wraps what was encoded.
  if (depth > DEEPEST + 2) throw new TypeError('cache data nested too deep')
  const inner = (item: unknown) => decodeParsed(item, depth + 1)
  if (Array.isArray(value)) return replaceItems(value, inner, () => value)
  const fields = value as Fields
  return Object.hasOwn(fields, TAG) ? untagged(fields, inner) : replaceFields(fields, inner, () => fields)
}

function untagged({ [TAG]: tag, v }: Fields, inner: (item: unknown) => unknown): unknown {
  switch (tag) {
    case 'num':
      return Number(v)
    case 'big':
      return BigInt(v as string)
    case 'undef':
      return undefined
    case 'u8':
      if (typeof v !== 'string' || !/^([0-9a-f]{2})*$/i.test(v)) throw new TypeError('bad u8 in cache')
      return hexToBytes(v)
    case 'date':
      return new Date(inner(v) as number)
    case 'map':
      return new Map((v as unknown[][]).map((pair) => pair.map(inner) as [unknown, unknown]))
    case 'set':
      return new Set((v as unknown[]).map(inner))
    case 'obj':
      return replaceFields(v as Fields, inner, () => v as Fields)
    default:
      throw new TypeError(`unknown cache tag ${String(tag)}`)
  }
}

// Most data needs no change: only then is `target` asked for what to write into.

function replaceItems(
  items: unknown[],
  change: (item: unknown) => unknown,
  target: () => unknown[],
): unknown[] {
  let changed: unknown[] | undefined
  for (let at = 0; at < items.length; at++) {
    const item = change(items[at])
    if (item !== items[at]) (changed ??= target())[at] = item
  }
  return changed ?? items
}

function replaceFields(fields: Fields, change: (item: unknown) => unknown, target: () => Fields): Fields {
  let changed: Fields | undefined
  for (const name of Object.keys(fields)) {
    const item = change(fields[name])
    if (item !== fields[name]) (changed ??= target())[name] = item
  }
  return changed ?? fields
}
