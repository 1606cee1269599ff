/*
 * Refuses signing requests with a bad key index or expiry.
 */
import { PQ_OP_MAX_TTL_S } from '#core/pq/pqNetworks.ts'
import { UserError } from '#lib/UserError.ts'

export function assertKeyIndex(index: number): void {
  if (!Number.isSafeInteger(index) || index < 0) throw new UserError('Bad key index')
}

/** A signature that leaked is worthless soon. */
export function assertExpiry(validUntil: number): void {
  // Whole seconds. An expiry equal to now is refused; one exactly PQ_OP_MAX_TTL_S ahead passes.
  const now = Math.floor(Date.now() / 1000)
  if (!Number.isInteger(validUntil) || validUntil <= now || validUntil > now + PQ_OP_MAX_TTL_S)
    throw new UserError('Refusing to sign: bad expiry')
}
