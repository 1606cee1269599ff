import { isoWeekRange } from '#core/social/records/isoWeek.ts'
import { KIND_STATEMENT } from '#core/social/records/kinds.ts'
import { brethelPnlTopic } from '#core/social/records/topics.ts'
import { atMost } from '#lib/atMost.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { groupBy } from '#lib/groupBy.ts'
import { loadBrethel } from '#social/graph/brethels.ts'
import { brethelMembers, isMemberOf } from '#social/graph/members.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { listPostsUnder } from '#social/inscription/readPosts.ts'
import { whatCanBeRead } from '#social/inscription/whatCanBeRead.ts'

import { type StatementRow, readStatement } from './readStatement.ts'

export interface PnlBoard {
  /** One of each member: the signed ones first, the best week on top. */
  readonly rows: readonly StatementRow[]
  /** In cents, of the signed ones. */
  readonly total: number
  readonly signed: number
}

const PAGE = 100
/** The most records that are read for one week. If there are more, most of them are junk. */
const MOST_READ = 10_000
/** The most records of one author that are tried to find the statement about that week. */
const MOST_TRIES = 5

/** Each member's latest word on a week. Neither strangers' records nor other members' hide any of it. */
export async function brethelStatements(brethelId: Hex, period: string): Promise<readonly StatementRow[]> {
  const [since] = isoWeekRange(period) ?? []
  if (since === undefined || !(await inscriptionsLive())) return []
  const records = await recordsSince(brethelPnlTopic(brethelId), since)
  const statements = records.filter(
    ({ inscription, retracted }) => inscription.kind === KIND_STATEMENT && !retracted,
  )
  const brethel = await loadBrethel(brethelId)
  // Whoever stands in the list needn't be looked up.
  const listed = new Set((brethel ? await brethelMembers(brethel) : []).map((one) => one.toLowerCase()))
  const inTurn = atMost(8)
  const latestOf = async (author: string, written: readonly InscribedPost[]) => {
    if (!listed.has(author) && !(await isMemberOf(brethelId, author as Hex))) return undefined
    for (const record of written.slice(0, MOST_TRIES)) {
      const row = await readStatement(record, brethelId)
      if (row?.period === period) return row
    }
    return undefined
  }
  return whatCanBeRead(
    [...groupBy(statements, ({ author }) => author.toLowerCase())].map(([author, written]) =>
      inTurn(() => latestOf(author, written)),
    ),
  )
}

export function pnlBoard(latest: readonly StatementRow[]): PnlBoard {
  const rows = latest.toSorted(
    (one, other) =>
      Number(other.signed) - Number(one.signed) ||
      other.cents - one.cents ||
      (one.author < other.author ? -1 : 1),
  )
  const signed = rows.filter((row) => row.signed)
  return { rows, total: signed.reduce((sum, { cents }) => sum + cents, 0), signed: signed.length }
}

/** Newest first. */
async function recordsSince(topic: Hex, since: number): Promise<readonly InscribedPost[]> {
  const found: InscribedPost[] = []
  let cursor: number | undefined
  do {
    const { items, next } = await listPostsUnder(topic, PAGE, cursor)
    found.push(...items.filter(({ timestamp }) => timestamp >= since))
    cursor = (items.at(-1)?.timestamp ?? 0) >= since ? next : undefined
  } while (cursor !== undefined && found.length < MOST_READ)
  return found
}
