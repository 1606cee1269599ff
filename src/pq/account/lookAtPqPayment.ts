import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import type { Payment } from '#chains/payments.ts'

import { lookAtPqOperation } from './lookAtPqOperation.ts'
import { findPqOperation } from './pqOperations.ts'

const WITHOUT_EVENT = { open: 'pending', expired: 'expired', used: 'missing' } as const

/** A payment of a post-quantum account, by the hash of its operation. Nothing for any other. */
export async function lookAtPqPayment({
  hash,
}: Pick<Payment, 'hash'>): Promise<(Pick<TransactionState, 'is'> & { hash?: string }) | undefined> {
  const operation = await findPqOperation(hash)
  if (!operation) return undefined
  // It stays stored: the account's own screen has yet to tell of it before the next one.
  const fate = await lookAtPqOperation(operation)
  if (fate.is !== 'landed') return { is: WITHOUT_EVENT[fate.is] }
  // Another operation took its place.
  if (fate.userOpHash !== operation.userOpHash) return { is: 'expired' }
  return { is: fate.success ? 'done' : 'reverted', hash: fate.txHash }
}
