import { keccak256, stringToHex } from 'viem'

import { boundedWrite } from '#chains/payments.ts'
import { landedAfterAll } from '#chains/refusedPayments.ts'
import { sendingT as t } from '#chains/texts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'

import { latestNonceOf, lookupTxStatus } from './broadcastOutcome.ts'
import type { EvmCall } from './examineCall.ts'
import { nextNonce } from './nextNonce.ts'
import { type RejectedCall, forgetRefused, readOutbox } from './outbox.ts'
import { isOpen, markRetried, sentRecords } from './sentLedger.ts'
import type { SentTxRecord } from './sentTransaction.ts'

// A node that refused a transaction still has its bytes and can publish them. The person was told that nothing was sent, so
// the next call to the same target counts as the retry, also after a reload or with another amount. So it does after an open
// offline payment: whoever holds its code can publish it.

export type Retry =
  /** No earlier try can land. */
  | { readonly is: 'free' }
  /** The retry takes their nonce, so that at most one of them lands. */
  | { readonly is: 'contested'; readonly nonce: number; readonly rivals: readonly RejectedCall[] }
  /** The same call is on its way or in a block after all: it is followed, and nothing is signed. */
  | { readonly is: 'underway'; readonly earlier: RejectedCall }

const LOOKUPS = 8
/** A lagging node may deny a transaction that another one has counted already. */
const MISSES = 5
const LOOKUP_PAUSE_MS = 1000
/** Later, an equal call may well be a second payment. */
const SAME_PAYMENT_MS = 10 * 60_000

export function callDigest({
  to = '0x',
  value = 0n,
  data = '0x',
}: Pick<EvmCall, 'to' | 'value' | 'data'>): Hex {
  return keccak256(stringToHex(`${to}:${value}:${data}`.toLowerCase()))
}

/** The refused transactions that this call would be the retry of. */
export async function rejectedCalls(
  chain: ChainDescriptor,
  from: Hex,
  call: Pick<EvmCall, 'to'>,
): Promise<RejectedCall[]> {
  const to = call.to?.toLowerCase() ?? ''
  const [outbox, offline] = await Promise.all([readOutbox(chain, from), openOffline(chain, from)])
  return [...outbox.filter((one) => one.state === 'refused'), ...offline.flatMap(triesOf)]
    .filter((one) => one.to === to)
    .toSorted((a, b) => a.nonce - b.nonce)
}

/** To be called once their fate is known, or a retry has taken their nonce. */
export async function forgetRejectedCalls(
  chain: ChainDescriptor,
  from: Hex,
  tries: readonly RejectedCall[],
): Promise<void> {
  await forgetRefused(chain, from, tries)
  for (const { id, attempts } of await openOffline(chain, from))
    if (attempts.some(({ hash }) => tries.some((one) => one.hash === hash)))
      await boundedWrite(markRetried(id))
}

async function openOffline(chain: ChainDescriptor, from: Hex): Promise<SentTxRecord[]> {
  return (await sentRecords())
    .filter((one) => one.offline && !one.retried && isOpen(one))
    .filter((one) => one.chainId === chain.id && one.from.toLowerCase() === from.toLowerCase())
}

function triesOf({ to, value, data, nonce, attempts }: SentTxRecord): RejectedCall[] {
  return attempts.map((attempt) => ({
    state: 'refused',
    hash: attempt.hash,
    nonce,
    atMs: attempt.at,
    to: to.toLowerCase(),
    callDigest: callDigest({ to, value: BigInt(value), data }),
    attempt,
  }))
}

/** Throws when an earlier try has landed with other contents, or when nobody can tell yet. */
export async function checkRejectedCalls(chain: ChainDescriptor, from: Hex, call: EvmCall): Promise<Retry> {
  const tries = await rejectedCalls(chain, from, call)
  for (const nonce of new Set(tries.map((one) => one.nonce))) {
    const rivals = tries.filter((one) => one.nonce === nonce)
    const found = await fateOf(chain, from, nonce, rivals)
    if (found === 'open') return { is: 'contested', nonce, rivals }
    await forgetRejectedCalls(chain, from, rivals)
    if (found === 'dead') continue
    if (found.callDigest === callDigest(call) && Date.now() - found.atMs < SAME_PAYMENT_MS)
      return { is: 'underway', earlier: found }
    throw await landedAfterAll([found])
  }
  return { is: 'free' }
}

async function fateOf(
  chain: ChainDescriptor,
  from: Hex,
  nonce: number,
  rivals: readonly RejectedCall[],
): Promise<RejectedCall | 'open' | 'dead'> {
  let misses = 0
  for (let lookups = 0; lookups < LOOKUPS; lookups++) {
    // The count comes first: a try that lands between the two reads must not seem to have lost its nonce.
    const mined = await latestNonceOf(chain, from)
    const statuses = await Promise.all(
      rivals.map(async ({ hash }) => (await lookupTxStatus(chain, hash)).status),
    )
    const found = rivals.find((_, at) => statuses[at] === 'success' || statuses[at] === 'pending')
    if (found) return found
    if (statuses.includes('reverted')) return 'dead'
    if (mined !== null && mined > nonce) {
      if (!statuses.includes('unknown') && ++misses === MISSES) return 'dead'
    } else if ((await nextNonce(chain, from)) <= nonce) return 'open'
    // Otherwise another transaction waits with that nonce, and only its block decides.
    await pause(LOOKUP_PAUSE_MS)
  }
  throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
}
