import type { TransactionReceipt } from 'viem'

import { EvmTxRevertedError, UnconfirmedBroadcastError } from '#chains/errors.ts'
import { errorFirstLine } from '#chains/errorTexts.ts'
import { sendingT as t } from '#chains/texts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Outcome, type Settled, unsent, withFate } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import type { Broadcast } from './broadcastOnce.ts'
import { lookupTxStatus } from './broadcastOutcome.ts'
import { fillGapsBelow } from './nextNonce.ts'
import { noteMined } from './outbox.ts'
import { type Mined, type SentCall, readReceipt } from './readReceipt.ts'
import { addPayment, boundedWrite, type Payment } from '#chains/payments.ts'
import { forgetSent, getSent, setOutcome } from './sentLedger.ts'
import type { AttemptKind } from './sentTransaction.ts'

export interface WithReceipt {
  readonly receipt: TransactionReceipt
}

export type EvmOutcome = Outcome<WithReceipt, Hex>

export interface FollowedCall extends Broadcast {
  readonly call: SentCall
  readonly recordId: string | undefined
  /** Rejected broadcasts with the same nonce. "other" ones were for a different amount or data. */
  readonly rivals: readonly Candidate[]
}

export interface Candidate {
  readonly hash: Hex
  readonly kind: AttemptKind | 'other'
  /** An "other" one, as the list of payments has it. */
  readonly payment?: Payment
}

/** After a broadcast that no node accepted: if the transaction landed all the same, it shows soon. */
const UNCONFIRMED_WAIT_MS = 30_000
/** By then the node that is asked first may have stopped, or kept the transaction to itself. */
const PATIENCE_MS = 20_000
/** The connection broke at every node. */
const REOFFER_MS = 4000

/** Waits for its receipt, or for that of one that took its place. Never throws. */
export async function followCall(
  chain: ChainDescriptor,
  sent: FollowedCall,
  timeoutMs: number,
): Promise<EvmOutcome> {
  const { hash, verdict, error, recordId } = sent
  const own: readonly Candidate[] = [{ hash, kind: 'original' }, ...sent.rivals]
  const end = Date.now() + (verdict === 'sent' ? timeoutMs : Math.min(timeoutMs, UNCONFIRMED_WAIT_MS))
  const [first = '', ...others] = chain.rpcs
  const nextNode = { ...chain, rpcs: [...others, first] }
  const patientUntil = Date.now() + (verdict === 'sent' ? PATIENCE_MS : REOFFER_MS)
  let offerAt = patientUntil
  const checkStatus = async () => {
    // It may have been sped up or canceled meanwhile, here or in another tab.
    const record = recordId === undefined ? undefined : await withTimeout(getSent(recordId), 1500)
    const later = record?.attempts.filter(({ kind }) => kind !== 'original') ?? []
    const settled = await findMined(chain, sent, [...own, ...later])
    if (settled || Date.now() < patientUntil) return settled
    if (Date.now() >= offerAt) {
      offerAt = Date.now() + PATIENCE_MS
      await fillGapsBelow(nextNode, sent.call.from, sent.nonce + 1)
    }
    return findMined(nextNode, sent, [...own, ...later])
  }
  // Fast networks answer at once; slow ones need not be asked every moment.
  for (let waitMs = 400; ; waitMs = Math.min(waitMs * 1.25, 4000)) {
    const settled = await checkStatus()
    if (settled) return settled
    if (Date.now() >= end) break
    await pause(waitMs)
  }
  const { status } = await lookupTxStatus(chain, hash)
  return {
    is: 'unsure',
    hash,
    // Some nodes never show what waits.
    pending: status === 'pending' || (status === 'missing' && verdict === 'sent'),
    error: new UnconfirmedBroadcastError(hash, error === undefined ? undefined : errorFirstLine(error, 120)),
    checkStatus,
  }
}

async function findMined(
  chain: ChainDescriptor,
  sent: FollowedCall,
  candidates: readonly Candidate[],
): Promise<Settled<WithReceipt, Hex> | undefined> {
  for (const candidate of candidates) {
    const call = candidate.kind === 'cancel' || candidate.kind === 'other' ? undefined : sent.call
    const mined = await readReceipt(chain, candidate.hash, call).catch(() => undefined)
    if (!mined) continue
    await Promise.all([
      noteMined(chain, sent.call.from, candidate.hash, sent.nonce),
      record(sent, candidate, mined),
    ])
    return outcomeOf(candidate, mined)
  }
  return undefined
}

/** The pending strip finds the outcome by itself when this write is lost. */
async function record(
  { recordId }: FollowedCall,
  { hash, kind, payment }: Candidate,
  { hadEffect, feeWei }: Mined,
) {
  if (kind === 'other' && payment) await boundedWrite(addPayment({ ...payment, seen: true }))
  if (recordId === undefined) return
  const state = hadEffect ? 'confirmed' : 'failed'
  const fee = feeWei !== undefined && { feeWei: String(feeWei) }
  await boundedWrite(
    kind === 'other'
      ? forgetSent(recordId)
      : setOutcome(recordId, { state, hash, kind, at: Date.now(), ...fee }),
  )
}

function outcomeOf({ hash, kind }: Candidate, { receipt, hadEffect }: Mined): Settled<WithReceipt, Hex> {
  const reverted = (error: Error) =>
    ({ is: 'reverted', hash, receipt, error: withFate(error, 'reverted') }) as const
  if (receipt.status === 'reverted') return reverted(new EvmTxRevertedError(hash))
  if (!hadEffect) return reverted(new UserError(t('tokenDidNothing'), { code: 'token-declined' }))
  if (kind === 'cancel') return reverted(new UserError(t('canceled'), { code: 'canceled' }))
  if (kind === 'other') return unsent(new UserError(t('earlierLanded'), { code: 'earlier-landed' }))
  return { is: 'done', hash, receipt }
}
