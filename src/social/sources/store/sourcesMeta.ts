import { asList, asRecord } from '#lib/asValue.ts'
import { isSourceId } from '#social/sources/sourceAdapters.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'

export const X_BUDGET_MAX = 2000
const X_BUDGET = 100

/** What the person set for the linked networks, and how far X was read. */
export interface SourcesMeta {
  /** Posts of X that may be read in a day of UTC, each of which costs money. */
  readonly budget: number
  readonly used: { readonly day: string; readonly n: number }
  /** The newest post that was read, of networks that bill for reading. */
  readonly cursor: Readonly<Partial<Record<SourceId, string>>>
  /** Linked, but neither shown nor read. */
  readonly off: readonly SourceId[]
}

/** Every field that can't be read gets its default. */
export function readMeta(stored: unknown): SourcesMeta {
  const { budget, used, cursor, off } = asRecord(stored)
  const { day, n } = asRecord(used)
  const cursors = Object.entries(asRecord(cursor)).filter(
    ([source, id]) => isSourceId(source) && typeof id === 'string' && /^\d{1,25}$/.test(id),
  )
  return {
    budget: isCount(budget) ? clampBudget(budget) : X_BUDGET,
    used: typeof day === 'string' && typeof n === 'number' ? { day, n: Math.max(0, n) } : { day: '', n: 0 },
    cursor: Object.fromEntries(cursors) as SourcesMeta['cursor'],
    off: asList(off).filter(isSourceId),
  }
}

export const clampBudget = (posts: number): number =>
  Number.isFinite(posts) ? Math.min(Math.max(Math.floor(posts), 0), X_BUDGET_MAX) : 0

export function remainingBudget({ budget, used }: Pick<SourcesMeta, 'budget' | 'used'>, nowMs = Date.now()) {
  return Math.max(0, Math.min(budget, X_BUDGET_MAX) - usedOn(utcDay(nowMs), used))
}

/** After `posts` more were read, or fewer than was thought. */
export function withUsed(used: SourcesMeta['used'], posts: number, nowMs: number): SourcesMeta['used'] {
  const day = utcDay(nowMs)
  return { day, n: Math.max(0, usedOn(day, used) + posts) }
}

const usedOn = (day: string, used: SourcesMeta['used']) => (used.day === day ? used.n : 0)
const utcDay = (ms: number) => new Date(ms).toISOString().slice(0, 10)
const isCount = (value: unknown): value is number => typeof value === 'number' && value >= 0
