// The operator prices every call and publishes the result. An entry that can't be read is left out alone.

import { sanitizeText } from '#core/social/cleanText.ts'
import { ADDRESS_FORM, BRETHEL_ID_FORM } from '#core/social/records/lowerForm.ts'
import { CALL_NOTE_MAX } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { remembered } from '#lib/remembered.ts'
import { fetchHostedFile } from '#social/store/hostedFiles.ts'

const MOST_CALLS = 1000
const WHY_MAX = 80
const PRICE_LIMIT = 1e30

/** Somebody's public pick of a token, and what became of it. */
export interface TokenCall {
  /** The id of its inscription. */
  readonly id: Hex
  readonly author: Hex
  /** `CALLS_TOPIC`, or the feed of a Brethel. */
  readonly ref: Hex
  readonly token: Hex
  /** Unix seconds. */
  readonly at: number
  readonly block: number
  readonly state: 'pending' | 'priced' | 'unpriced'
  readonly note: string
  readonly retracted: boolean
  /** Prices in a unit of the file's own: only their ratios mean something. */
  readonly entry?: number
  readonly now?: number
  /** Never below `entry`. */
  readonly best?: number
  /** Why it has no price. */
  readonly why?: string
}

export interface CallsFile {
  readonly updatedAt: number
  readonly calls: readonly TokenCall[]
}

const files = remembered(
  () =>
    fetchHostedFile('/social-calls.json').then(
      (file) => parseCallsFile(file) ?? null,
      () => null,
    ),
  60_000,
)

/** Null when it can't be had, which counts for a minute too unless `force` asks anew. Never throws. */
export const fetchCalls = (force = false): Promise<CallsFile | null> => files.read('all', force)

export const forgetCalls = (): void => files.forget('all')

export async function findCall(id: string): Promise<TokenCall | null> {
  const file = await fetchCalls()
  return file?.calls.find((call) => call.id === id.toLowerCase()) ?? null
}

export function parseCallsFile(value: unknown): CallsFile | undefined {
  if (!isRecord(value) || value['v'] !== 1) return undefined
  const { updatedAt, calls } = value
  if (typeof updatedAt !== 'number' || !Number.isFinite(updatedAt) || !Array.isArray(calls)) return undefined
  const kept = new Map<string, TokenCall>()
  for (const entry of calls.slice(0, MOST_CALLS)) {
    const call = callOf(entry)
    if (call && !kept.has(call.id)) kept.set(call.id, call)
  }
  return { updatedAt, calls: [...kept.values()] }
}

function callOf(value: unknown): TokenCall | undefined {
  if (!isRecord(value)) return undefined
  const { id, author, ref, token, at, block, state, note, retracted, why } = value
  if (!isForm(id, BRETHEL_ID_FORM) || !isForm(ref, BRETHEL_ID_FORM)) return undefined
  if (!isForm(author, ADDRESS_FORM) || !isForm(token, ADDRESS_FORM)) return undefined
  if (!isCount(at) || !isCount(block)) return undefined
  const known = { id, author, ref, token, at, block, note: sanitizeText(note, CALL_NOTE_MAX) }
  const call = { ...known, retracted: retracted === true }
  if (state === 'pending') return { ...call, state }
  if (state === 'unpriced') return { ...call, state, why: sanitizeText(why, WHY_MAX) }
  const [entry, now, best] = [value['entry'], value['now'], value['best']].map(priceOf)
  if (state !== 'priced' || entry === undefined) return undefined
  return {
    ...call,
    state,
    entry,
    ...(now !== undefined && { now }),
    ...(best !== undefined && { best: Math.max(best, entry) }),
  }
}

const isForm = (value: unknown, form: RegExp): value is Hex => typeof value === 'string' && form.test(value)
const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) > 0
const priceOf = (value: unknown) =>
  typeof value === 'number' && value > 0 && value < PRICE_LIMIT ? value : undefined
