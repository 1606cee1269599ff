import type { UtxoChain } from '#keyring/core/signRequests.ts'
import { UserError } from '#lib/UserError.ts'

// Fees up to these always pass, in base units: on a small spend, a fair fee is a large part of the value.
const FLOORS: Record<UtxoChain | 'zcash', bigint> = {
  bitcoin: 200_000n,
  litecoin: 100_000n,
  dogecoin: 500_000_000n,
  bitcoincash: 50_000n,
  zcash: 100_000n,
}

/** The fee is whatever the outputs leave over, so a wrong plan could give a fortune to the miners. */
export function assertPlausibleUtxoFee(chain: UtxoChain | 'zcash', spent: bigint, paid: bigint): void {
  const fee = spent - paid
  if (fee < 0n) throw new UserError('Refusing to sign: outputs exceed inputs.')
  const tenth = spent / 10n
  if (fee > (tenth > FLOORS[chain] ? tenth : FLOORS[chain]))
    throw new UserError('Refusing to sign: the implied network fee is implausibly large.')
}
