import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isUserError, UserError } from '#lib/UserError.ts'

import { lookAtOperation } from './lookAtOperation.ts'
import { type SponsoredOp, pendingGaslessOps } from './pendingGaslessOps.ts'
import { type Recovery, recoverPendingGasless } from './recoverPendingGasless.ts'
import { gaslessT as t } from './texts.ts'

/** Operations that this page has offered to cancel. */
const offered = new Set<Hex>()

/**
 * Before the account pays a fee itself: a sponsored operation may still make the same payment. The first refusal offers to
 * cancel it, and the next try does.
 */
export async function assertNoPendingGasless(payer: Omit<Recovery, 'op'>): Promise<void> {
  const op = await openOperation(payer.chain, payer.account.evmAddress)
  if (!op) return
  if (!offered.has(op.userOpHash)) {
    offered.add(op.userOpHash)
    throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
  }
  const end = await recoverPendingGasless({ ...payer, op })
  if (!end) throw new UserError(t('earlierUnread'), { code: 'earlier-open' })
  if (end.is === 'done') throw earlierLanded(end.hash)
  if (isUserError(end.error, 'earlier-landed')) throw end.error
}

/** By then a node that keeps logs has those of an operation that was included. */
const LOGGED_MS = 5 * 60_000

/**
 * The account's operation that can still be included, if any. Throws when that can't be told, and once when one has landed
 * unseen, or may have where no node says.
 */
export async function openOperation(
  chain: ChainDescriptor,
  address: string,
): Promise<SponsoredOp | undefined> {
  const ops = pendingGaslessOps(address)
  const op = (await ops.read()).find(({ settledAtMs }) => settledAtMs === undefined)
  if (!op) return undefined
  const fate = await lookAtOperation(chain, op)
  if (fate.is === 'open') return op
  const isOver = fate.is === 'used' && Date.now() - op.atMs > LOGGED_MS
  if (fate.is === 'unreadable' || (fate.is === 'used' && !isOver))
    throw new UserError(t('earlierUnread'), { code: 'earlier-open' })
  await ops.settle(op.nonce)
  if (isOver) throw new UserError(t('resultUnread'), { code: 'earlier-landed' })
  if (fate.is === 'included' && fate.success) throw earlierLanded(fate.txHash)
  return undefined
}

const earlierLanded = (hash: string) =>
  new UserError(t('earlierLanded', { hash: hash.slice(0, 10) }), { code: 'earlier-landed' })
