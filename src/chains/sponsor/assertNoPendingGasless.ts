import type { ChainDescriptor } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'

import { lookAtOperation } from './lookAtOperation.ts'
import { type SponsoredOp, pendingGaslessOps } from './pendingGaslessOps.ts'
import { gaslessT as t } from './texts.ts'

/** Before the account pays a fee itself: throws while a sponsored operation may still make the same payment. */
export async function assertNoPendingGasless(chain: ChainDescriptor, address: string): Promise<void> {
  if (await openOperation(chain, address)) throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
}

/**
 * The account's operation that can still be included, if any. Throws when that can't be told, and once when one that
 * the person never saw land has landed.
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
  if (fate.is === 'unreadable' || fate.is === 'used')
    throw new UserError(t('earlierUnread'), { code: 'earlier-open' })
  await ops.settle(op.nonce)
  if (fate.is === 'included' && fate.success)
    throw new UserError(t('earlierLanded', { hash: fate.txHash.slice(0, 10) }), { code: 'earlier-landed' })
  return undefined
}
