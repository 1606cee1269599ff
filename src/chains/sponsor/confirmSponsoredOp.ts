import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Settled, type Unsure, unsent } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'

import { GaslessError } from './GaslessError.ts'
import {
  type Included,
  type NonceFate,
  findInReceipt,
  lookAtOperation,
  makesItsCalls,
} from './lookAtOperation.ts'
import { type SponsoredOp, pendingGaslessOps } from './pendingGaslessOps.ts'
import { gaslessT as t } from './texts.ts'

/** Its `hash` is empty until the sponsor has named a transaction. */
export interface UnsureOp extends Unsure<Settled> {
  readonly error: GaslessError
  readonly op: SponsoredOp
}

export type GaslessOutcome = Settled | UnsureOp

export type SponsorReply = { readonly txHash: Hex } | { readonly txHash?: undefined; readonly failure: Error }

/** The chain says what became of the operation; the sponsor's reply only says where to look first. Never throws. */
export async function confirmSponsoredOp(
  chain: ChainDescriptor,
  op: SponsoredOp,
  reply: SponsorReply,
  timeoutMs: number,
): Promise<GaslessOutcome> {
  const { txHash } = reply
  const look = async () => {
    const fate = await lookAtOperation(chain, op)
    if (fate.is === 'open') void pendingGaslessOps(op.sender).handInAgain(op)
    return fate
  }
  const inReceipt =
    txHash && (await pollUntil(() => findInReceipt(chain, op, txHash), { everyMs: 500, timeoutMs }))
  const fate = inReceipt && inReceipt !== 'absent' ? inReceipt : await lookAtOperation(chain, op)
  return (
    (await settle(op, fate, txHash !== undefined)) ?? {
      is: 'unsure',
      op,
      hash: txHash ?? '',
      pending: false,
      givesWay: fate.is === 'open' && txHash === undefined,
      error: whyUnsure(reply, fate),
      checkStatus: async () => settle(op, await look()),
    }
  )
}

/** The operation's outcome once its nonce is accounted for. From then on it holds no other payment back. */
export async function settle(
  op: SponsoredOp,
  fate: NonceFate,
  wasReported = false,
): Promise<Settled | undefined> {
  if (fate.is !== 'included' && fate.is !== 'cancelled') return undefined
  const outcome = fate.is === 'included' ? await outcomeOf(op, fate, wasReported) : cancelled()
  await pendingGaslessOps(op.sender).settle(op.nonce)
  return outcome
}

async function outcomeOf(op: SponsoredOp, included: Included, wasReported: boolean): Promise<Settled> {
  const { success, txHash: hash } = included
  if (!(await makesItsCalls(included, op)))
    return success
      ? unsent(new UserError(t('displaced', { hash: hash.slice(0, 10) }), { code: 'earlier-landed' }))
      : cancelled()
  if (success) return { is: 'done', hash }
  const error = new GaslessError(t(wasReported ? 'revertedInside' : 'reverted'), 'reverted')
  return { is: 'reverted', hash, error }
}

const cancelled = () => unsent(new UserError(t('cancelled'), { code: 'canceled' }))

function whyUnsure(reply: SponsorReply, fate: NonceFate): GaslessError {
  if (reply.txHash) return new GaslessError(t('unconfirmed', { hash: reply.txHash.slice(0, 10) }), 'unknown')
  if (fate.is === 'used') return new GaslessError(t('resultUnread'), 'unknown')
  const error = humanizeError(reply.failure, t('failed'))
  return fate.is === 'open'
    ? new GaslessError(error, 'pending')
    : new GaslessError(t('unchecked', { error }), 'unknown')
}
