import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { Change } from '#lib/terms.ts'

import { nearRpcCall } from './nearRpc.ts'

/** Tokens that are older than the standard for events. */
const OLDER = /^(?:Transfer|Refund) (\d+) from (\S+) to (\S+)/

interface Transfer {
  readonly from?: unknown
  readonly to?: unknown
  readonly amount: unknown
}

/** What a transaction has changed for an account, as the tokens' own contracts say. */
export async function nearTokenMoves(
  hash: string,
  account: string,
  fetch?: Fetch,
): Promise<readonly Change[]> {
  const params = { tx_hash: hash, sender_account_id: account, wait_until: 'EXECUTED' }
  const outcomes = await nearRpcCall(
    'tx',
    params,
    (answer) => asList(asRecord(answer)['receipts_outcome']).map((one) => asRecord(asRecord(one)['outcome'])),
    fetch,
  )
  const moves = new Map<string, bigint>()
  for (const { executor_id: token, status, logs } of outcomes) {
    // What a contract has logged before it failed didn't happen.
    if ('Failure' in asRecord(status)) continue
    for (const { from, to, amount } of asList(logs).flatMap((log) => transfersIn(asText(log)))) {
      const raw = asUnits(amount) ?? 0n
      const by = (to === account ? raw : 0n) - (from === account ? raw : 0n)
      moves.set(asText(token), (moves.get(asText(token)) ?? 0n) + by)
    }
  }
  return Array.from(moves, ([token, by]) => ({ holder: account, token, by }))
}

function transfersIn(log: string): Transfer[] {
  const [, amount, from, to] = OLDER.exec(log) ?? []
  if (amount) return [{ from, to, amount }]
  const [, json] = /^EVENT_JSON:(.*)$/s.exec(log) ?? []
  const { standard, event, data } = asRecord(json && attempt(() => JSON.parse(json) as unknown))
  if (standard !== 'nep141') return []
  return asList(data).map((one) => {
    const { old_owner_id, new_owner_id, owner_id, amount: sum } = asRecord(one)
    return {
      from: event === 'ft_burn' ? owner_id : old_owner_id,
      to: event === 'ft_mint' ? owner_id : new_owner_id,
      amount: sum,
    }
  })
}
