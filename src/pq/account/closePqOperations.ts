import { boundedWrite, endPayment, removePayment } from '#chains/payments.ts'

import type { PqFate } from './lookAtPqOperation.ts'
import { type PqPendingRecord, pqOperations } from './pqOperations.ts'

/** For operations of one nonce, whose fate is known. Home can't look them up any more, so their payments end here. */
export async function closePqOperations(operations: readonly PqPendingRecord[], fate: PqFate): Promise<void> {
  const landed = operations.find(({ userOpHash }) => fate.is === 'landed' && fate.userOpHash === userOpHash)
  for (const { net, sender, userOpHash, callDigest } of operations) {
    const id = `${net}:${userOpHash}`
    const at = Date.now()
    if (userOpHash === landed?.userOpHash && fate.is === 'landed')
      await boundedWrite(endPayment(id, { is: fate.success ? 'done' : 'reverted', at, hash: fate.txHash }))
    // A repetition of what landed is the same payment.
    else if (callDigest === landed?.callDigest) await boundedWrite(removePayment(id))
    else if (fate.is !== 'used') await boundedWrite(endPayment(id, { is: 'unsent', at }))
    await pqOperations(sender).forget(userOpHash)
  }
}
