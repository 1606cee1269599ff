import type { UtxoChain } from '#keyring/core/signRequests.ts'
import { UserError } from '#lib/UserError.ts'

// What a fee may always come to, in base units: small spends pay a large part of their value.
const FLOORS: Record<UtxoChain | 'zcash', bigint> = {
  bitcoin: 200_000n,
  litecoin: 100_000n,
  dogecoin: 500_000_000n,
  bitcoincash: 50_000n,
  zcash: 100_000n,
}

/** What no output takes is the fee, so a wrong plan would give a fortune to the miners. */
export function assertPlausibleUtxoFee(chain: UtxoChain | 'zcash', spent: bigint, paid: bigint): void {
  const fee = spent - paid
  if (fee < 0n) throw new UserError('Refusing to sign: outputs exceed inputs.')
  const tenth = spent / 10n
  if (fee > (tenth > FLOORS[chain] ? tenth : FLOORS[chain]))
    throw new UserError('Refusing to sign: the implied network fee is implausibly large.')
}
