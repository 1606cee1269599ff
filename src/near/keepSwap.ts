import { keepPayment, type NewPayment } from '#chains/payments.ts'
import { FEE_BPS, FEE_RECIPIENT_NEAR } from '#core/chains/fees.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { announceBroadcast } from '#lib/outcome.ts'

import { contractOf } from './swap/core/nearSwapTokens.ts'
import type { NearSwapOutcome } from './swap/engine/nearSwapOrder.ts'
import type { NearSwapPlan } from './swap/planNearSwap.ts'

export const swapPayment = (
  { id, nearAddress }: WalletAccount,
  { from, to, amountRaw, quote }: Pick<NearSwapPlan, 'amountRaw' | 'from' | 'to' | 'quote'>,
): NewPayment => ({
  network: 'near',
  accountId: id,
  payer: nearAddress,
  to: '',
  coin: { address: from.id, symbol: from.symbol },
  amount: displayNumber(amountRaw, from.decimals),
  use: 'swap',
  gets: {
    network: 'near',
    address: contractOf(to.id),
    symbol: to.symbol,
    decimals: to.decimals,
    ...(quote?.mode === 'output' && FEE_RECIPIENT_NEAR && { feeBps: FEE_BPS }),
  },
})

/** Only the swap itself is in the list of payments: what was registered or wrapped for it is still there. */
export const keepSwap = (
  payment: NewPayment,
  run: (beforeBroadcast: (hash: string) => Promise<void>) => Promise<NearSwapOutcome>,
): Promise<NearSwapOutcome> =>
  keepPayment(payment, undefined, (told) => run((hash) => announceBroadcast(told, hash)))
