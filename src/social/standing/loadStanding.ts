/*
 * Works out the standing of an address from its inscribed records and its editions. `loadStanding`
 * asks a cache, which calls `readStanding` when it needs a new answer. That reads both sources
 * side by side, counts the activity, and derives streak, XP and rank from it before badges and
 * quests. Failing editions or signature checks count as zero, but failing records reject the whole
 * load.
 */
import { KIND_STATEMENT } from '#core/social/records/kinds.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { remembered } from '#lib/remembered.ts'
import { editionsBy } from '#social/editions/readEditions.ts'
import { brethelOfPnlTopic } from '#social/graph/brethels.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { listPostsBy } from '#social/inscription/readPosts.ts'
import { readStatement } from '#social/pnl/readStatement.ts'

import {
  type EditionCounts,
  type Standing,
  badgesOf,
  countActivity,
  dayOf,
  questsOf,
  rankOf,
  streakOf,
  xpOf,
} from './standing.ts'

const PAGE = 50
const RECORDS_COUNTED = 400
const EDITIONS_COUNTED = 100
const STATEMENTS_CHECKED = 6

const standings = remembered((address) => readStanding(address as Hex), 60_000)

/** Kept for a minute. `force` reads it anew. */
export function loadStanding(address: Hex, force = false): Promise<Standing> {
  // Lower case gives one cache entry to an address, however its letters are written.
  return standings.read(address.toLowerCase(), force)
}

async function readStanding(address: Hex): Promise<Standing> {
  const [records, editions] = await Promise.all([recordsBy(address), editionCounts(address)])
  const entries = records.map(({ inscription, timestamp, retracted }) => ({
    kind: inscription.kind,
    ref: inscription.ref,
    timestamp,
    retracted,
  }))
  // Taken once, so that streak and quests are measured from the same moment.
  const now = Math.floor(Date.now() / 1000)
  const activity = countActivity(entries, editions)
  const streak = streakOf(activity.days, dayOf(now))
  const xp = xpOf(activity, streak)
  // A failed check can cost badges, but XP and rank don't depend on it.
  const signed = activity.statements > 0 ? await signedStatements(records).catch(() => 0) : 0
  return {
    activity,
    xp,
    streak,
    rank: rankOf(xp),
    badges: badgesOf(activity, streak, signed),
    quests: questsOf(entries, now),
  }
}

async function recordsBy(address: Hex): Promise<InscribedPost[]> {
  if (!(await inscriptionsLive())) return []
  const found: InscribedPost[] = []
  let cursor: number | undefined
  do {
    const { items, next } = await listPostsBy(address, PAGE, cursor)
    found.push(...items)
    // The limit is checked between pages: full pages of 50 end the loop after the eighth, at 400.
    cursor = next
  } while (cursor !== undefined && found.length < RECORDS_COUNTED)
  return found
}

/** None when they can't be read: a standing is only a game. */
async function editionCounts(address: Hex): Promise<EditionCounts> {
  const editions = await editionsBy(address, EDITIONS_COUNTED).catch(() => [])
  return {
    opened: editions.length,
    collected: editions.reduce((sum, { edition }) => sum + edition.minted, 0),
  }
}

/** The signature covers the Brethel, which only the record's topic names. */
async function signedStatements(records: readonly InscribedPost[]): Promise<number> {
  // Limits the work: of nine valid statements among the first 50 records, six are read, so the
  // result is at most 6.
  const recent = records
    .slice(0, PAGE)
    .filter(({ inscription, retracted }) => inscription.kind === KIND_STATEMENT && !retracted)
    .slice(0, STATEMENTS_CHECKED)
  const rows = await Promise.all(
    recent.map(async (record) => readStatement(record, await brethelOfPnlTopic(record.inscription.ref))),
  )
  return rows.filter((row) => row?.signed).length
}
