import type { PaidOut } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

/** For the list of payments: the network's own coin goes to somebody. A call without any moved no amount. */
export const nativePayment = ({ gasToken }: ChainDescriptor, to: string, wei: bigint): PaidOut => ({
  to,
  coin: { address: 'native', symbol: gasToken.symbol },
  amount: wei > 0n ? displayNumber(wei, gasToken.decimals) : null,
})
