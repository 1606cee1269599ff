/*
 * Works out in plain bigints what an update does to a balance, before any proof is started. It
 * takes entries from the front of the queue, adds them to the available balance and subtracts what
 * is sent and withdrawn.
 */
import { AMOUNT_BOUND, MAX_FOLD } from '#core/privacy/confidential/confidentialProtocol.ts'
import { UserError } from '#lib/UserError.ts'
import type { PendingEntry, UpdateRequest } from '#privacy/confidential/ConfidentialVersion.ts'
import { sumOf } from '#privacy/confidential/account/planUpdate.ts'
import { protocolT } from '#privacy/confidential/protocolTexts.ts'

import { circuitT as t } from './texts.ts'

export interface Spending {
  readonly folded: readonly PendingEntry[]
  readonly send: bigint
  readonly withdraw: bigint
  readonly newBalance: bigint
}

/** What one update leaves of a balance. Throws for what the circuit would only refuse after seconds. */
export function spendFrom(
  available: bigint,
  head: bigint,
  entries: readonly PendingEntry[],
  request: UpdateRequest,
  take = MAX_FOLD,
): Spending {
  const folded = entries.slice(0, Math.min(MAX_FOLD, take))
  // With head 5 the entries must be numbered 5, 6, 7 and so on; a gap would fold in the wrong
  // ones.
  if (folded.some(({ index }, at) => index !== head + BigInt(at)))
    throw new Error("Pending entries must start at the account's head, in order.")
  const send = request.send?.amount ?? 0n
  const withdraw = request.withdraw?.amount ?? 0n
  if ([send, withdraw].some((amount) => amount < 0n || amount >= AMOUNT_BOUND))
    throw new UserError(t('outOfRange'))
  const funds = available + sumOf(folded)
  if (send + withdraw > funds) {
    // Given 100 available, entries of 50 and 30 and a take of 1, spending 160 asks to collect
    // first, while 181 is simply not enough.
    const reachable = funds + sumOf(entries.slice(folded.length))
    throw new UserError(protocolT(send + withdraw <= reachable ? 'collectFirst' : 'notEnough'))
  }
  const newBalance = funds - send - withdraw
  if (newBalance >= AMOUNT_BOUND) throw new UserError(t('balanceOutOfRange'))
  return { folded, send, withdraw, newBalance }
}
