import type { FactList } from '#app/ui/Facts.tsx'
import { useQuote } from '#app/ui/flow/useQuote.ts'
import { quoteActFee } from '#chains/evm/quoteActFee.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import type { Lender } from '#defi/lending/markets/sendLendTx.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { homeFeeFact } from '#portfolio/homeFeeFact.ts'

/**
 * The network's fee to show beside a button without a review, and `act` bound to that. `inputs` is what the
 * act is made of, as plain data; nothing while it can't be done.
 */
export function useActFee<Ended>(
  account: WalletAccount,
  inputs: unknown,
  act: (lender: Lender) => Promise<Ended>,
): { facts: FactList; act: (lender: Lender) => Promise<Ended> } {
  const { quote: fee } = useQuote(inputs, () => quoteActFee(lendChain(), account, act), { lifeMs: 60_000 })
  return {
    facts: homeFeeFact(fee, 'monad'),
    act: (lender) => act({ ...lender, mostFee: fee?.most }),
  }
}
