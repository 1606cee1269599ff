import { verifyMessage } from 'viem'

import { KIND_STATEMENT } from '#core/social/records/kinds.ts'
import { decodeStatementPost } from '#core/social/records/payloads.ts'
import { type PnlStatement, pnlStatementText } from '#core/social/records/pnlStatement.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { recordText } from '#social/inscription/resolvePost.ts'

/** What a member says they made in a week. */
export interface StatementRow {
  readonly author: Hex
  readonly period: string
  readonly cents: number
  readonly trades: number
  /** The wallet's signature was checked. */
  readonly signed: boolean
  /** Only of a signed one. */
  readonly wallet: Hex | null
  /** Unix seconds. */
  readonly at: number
}

/** Nothing for a record that is no statement. Without its Brethel's id a signature can't be checked, and doesn't count. */
export async function readStatement(
  item: InscribedPost,
  brethelId: Hex | undefined,
): Promise<StatementRow | undefined> {
  if (item.inscription.kind !== KIND_STATEMENT || item.retracted) return undefined
  const statement = decodeStatementPost(await recordText(item))
  if (!statement) return undefined
  const { period, cents, trades, wallet = null } = statement
  const signed = brethelId !== undefined && (await isSigned(item.author, brethelId, statement))
  return {
    author: item.author,
    period,
    cents,
    trades,
    signed,
    wallet: signed ? wallet : null,
    at: item.timestamp,
  }
}

async function isSigned(author: Hex, brethelId: Hex, statement: PnlStatement): Promise<boolean> {
  const { wallet: address, sig: signature } = statement
  if (!address || !signature) return false
  try {
    return await verifyMessage({
      address,
      signature,
      message: pnlStatementText(author, brethelId, statement),
    })
  } catch {
    return false
  }
}
