import { receiveAddressFor } from '#chains/receiveAddressFor.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber, uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import type { OrderSubject } from '#orders/rules/core/orderRule.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'
import { quoteOutUi } from '#swap/core/rankQuotes.ts'
import { routeBetween } from '#swap/core/routeBetween.ts'
import { quoteClassified } from '#swap/routing/routingFacade.ts'

/** Small enough to move no price, and more than providers ask for. */
const SIZE_USD = 100
const QUOTE_MS = 10_000

/**
 * What a sale would bring now, in dollars for one coin: the middle of what providers offer, as one of them may lie.
 * `expected` only sizes it. Nothing where nobody offers any. Never rejects.
 */
export async function quotePrice(
  { chainId, token, decimals }: OrderSubject,
  expected: number,
  account: WalletAccount,
): Promise<number | undefined> {
  const dollar = tokensForChain(chainId).find(
    ({ address, symbol }) => address !== 'native' && isPegged(symbol),
  )
  const amountRaw = uiToBaseUnits(SIZE_USD / expected, decimals)
  if (!dollar || amountRaw <= 0n) return undefined
  const owner = receiveAddressFor(account, chainId)
  const asked = quoteClassified({
    ...routeBetween({ chainId, address: token, decimals, owner }, { ...dollar, owner }),
    amountRaw,
    slippageBps: 100,
    waiveBuiltInFee: true,
  })
  const answer = await withTimeout(asked, QUOTE_MS)
  if (answer?.status !== 'ok') return undefined
  const { all, best } = answer.quotes
  return quoteOutUi(all[Math.floor(all.length / 2)] ?? best) / displayNumber(amountRaw, decimals)
}
