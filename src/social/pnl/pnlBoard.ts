import { KIND_STATEMENT } from '#core/social/records/kinds.ts'
import { brethelPnlTopic } from '#core/social/records/topics.ts'
import { atMost } from '#lib/atMost.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { collectUnder } from '#social/inscription/readPosts.ts'

import { type StatementRow, readStatement } from './readStatement.ts'

export interface PnlBoard {
  /** One of each member: the signed ones first, the best week on top. */
  readonly rows: readonly StatementRow[]
  /** In cents, of the signed ones. */
  readonly total: number
  readonly signed: number
}

/** What members published on a Brethel's board, the newest first. Strangers' records under its topic hide none of it. */
export async function brethelStatements(
  brethelId: Hex,
  isMember: (address: Hex) => boolean,
  most = 80,
): Promise<readonly StatementRow[]> {
  if (!(await inscriptionsLive())) return []
  const records = await collectUnder(
    brethelPnlTopic(brethelId),
    most,
    ({ inscription, retracted, author }) =>
      inscription.kind === KIND_STATEMENT && !retracted && isMember(author),
  )
  const inTurn = atMost(4)
  const rows = await Promise.all(
    records.map((record) => inTurn(() => readStatement(record, brethelId)).catch(() => undefined)),
  )
  return rows.filter((row) => row !== undefined).toSorted((one, other) => other.at - one.at)
}

/** Each member's latest word on that week. */
export function pnlBoard(
  statements: readonly StatementRow[],
  period: string,
  isMember: (address: Hex) => boolean,
): PnlBoard {
  const latest = new Map<string, StatementRow>()
  for (const row of statements) {
    if (row.period !== period || !isMember(row.author)) continue
    const author = row.author.toLowerCase()
    if (row.at > (latest.get(author)?.at ?? -1)) latest.set(author, row)
  }
  const rows = [...latest.values()].toSorted(
    (one, other) =>
      Number(other.signed) - Number(one.signed) ||
      other.cents - one.cents ||
      (one.author < other.author ? -1 : 1),
  )
  const signed = rows.filter((row) => row.signed)
  return { rows, total: signed.reduce((sum, { cents }) => sum + cents, 0), signed: signed.length }
}
