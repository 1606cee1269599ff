import { nearExplorerTx } from '#chains/near/nearTxStatus.ts'
import type { NewPayment } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { announceBroadcast } from '#lib/outcome.ts'
import { useRepeat } from '#chains/repeat/useRepeat.tsx'

import type { NearSwapOutcome } from './swap/engine/nearSwapOrder.ts'
import type { NearSwapPlan } from './swap/planNearSwap.ts'

type Sides = Pick<NearSwapPlan, 'amountRaw' | 'from' | 'to'>

/** A swap that was left before its end is named by the review of an equal one, which then asks for a tick. */
export function useOpenSwaps({ id, nearAddress }: WalletAccount) {
  const repeat = useRepeat(nearExplorerTx)
  const paymentOf = ({ from, to, amountRaw }: Sides): NewPayment => ({
    network: 'near',
    accountId: id,
    payer: nearAddress,
    to: '',
    coin: { address: from.id, symbol: from.symbol },
    amount: displayNumber(amountRaw, from.decimals),
    use: 'swap',
    gets: { network: 'near', symbol: to.symbol },
  })
  return {
    /** Before every review. */
    look: (plan: Sides) => repeat.look(paymentOf(plan)),
    reviewed: repeat.reviewed,
    /** Only the swap itself is in the list: what was registered or wrapped for it is still there. */
    keep: (
      plan: Sides,
      run: (beforeBroadcast: (hash: string) => Promise<void>) => Promise<NearSwapOutcome>,
    ) => repeat.pay(paymentOf(plan), undefined, (told) => run((hash) => announceBroadcast(told, hash))),
  }
}
