import { activeChain } from '#chains/activeChain.ts'
import type { Look } from '#chains/lookAtPayment.ts'
import type { Payment } from '#chains/payments.ts'

import { lookAtOperation, makesItsCalls } from './lookAtOperation.ts'
import { pendingGaslessOps } from './pendingGaslessOps.ts'
import { isRecent } from './relayedList.ts'

/** A payment whose fee ZELVAR pays, by the hash of its operation. Nothing for one that isn't the sponsor's. */
export async function lookAtSponsoredPayment({ hash, payer, network }: Payment): Promise<Look | undefined> {
  const ops = pendingGaslessOps(payer)
  const op = await ops.find(hash)
  if (!op) return undefined
  const fate = await lookAtOperation(activeChain(network), op)
  // The list of payments tells of it from now on, so the next operation needn't.
  if (fate.is === 'cancelled' || fate.is === 'included') await ops.settle(op.nonce)
  if (fate.is === 'cancelled') return { is: 'canceled' }
  // A node may be behind what another has said.
  if (fate.is === 'open' && isRecent(op) && op.settledAtMs === undefined) {
    void ops.handInAgain(op)
    return { is: 'pending', givesWay: true }
  }
  if (fate.is !== 'included')
    return { is: isRecent(op) ? 'pending' : fate.is === 'used' ? 'over' : 'missing' }
  if (!(await makesItsCalls(fate, op))) return { is: 'canceled' }
  return { is: fate.success ? 'done' : 'reverted', hash: fate.txHash }
}
