import { activeChain } from '#chains/activeChain.ts'
import type { Look } from '#chains/lookAtPayment.ts'
import type { Payment } from '#chains/payments.ts'

import { lookAtOperation } from './lookAtOperation.ts'
import { lookAtRelayed } from './lookAtRelayed.ts'
import { pendingGaslessOps } from './pendingGaslessOps.ts'

/** A payment whose fee ZELVAR pays, by the hash of its operation. Nothing for one that isn't the sponsor's. */
export async function lookAtSponsoredPayment({ hash, payer, network }: Payment): Promise<Look | undefined> {
  const ops = pendingGaslessOps(payer)
  const op = await ops.find(hash)
  return op && lookAtRelayed(ops, op, await lookAtOperation(activeChain(network), op))
}
