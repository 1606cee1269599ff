import { queryClient } from '#app/storage/queryClient.ts'
import { onPaymentEnded } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { changesHiddenBalance, keepHiddenBalance } from '#portfolio/private/hiddenBalances.ts'
import { homeHoldings, usdPriceIn } from '#send/rules/homeHoldings.ts'

import type { ConfidentialOwner } from './ConfidentialVersion.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from './confidentialTokens.ts'
import { noteChange } from './contracts/freshRead.ts'
import { type Overview, readOverview } from './panel/readOverview.ts'

/** The dollars that the coin is worth; null is unknown. */
export function priceOfHidden(account: WalletAccount, token: ConfidentialToken): number | null {
  const { symbol, native, token: address } = token
  const coin = { symbol, ...(!native && { token: address }) }
  return usdPriceIn(homeHoldings(queryClient, account), 'monad', coin) ?? (native ? null : 1)
}

/** Home counts what the account's own key opened. What an offline key opens is told to nobody but its holder. */
export function showAtHome(
  account: WalletAccount,
  token: ConfidentialToken,
  overview: Overview | null,
): void {
  if (overview?.key !== 'own' || !overview.balance) return
  const amount = displayNumber(overview.balance.total, token.decimals)
  const price = priceOfHidden(account, token)
  keepHiddenBalance(account.id, {
    symbol: token.hidden,
    amount,
    usd: price === null ? null : amount * price,
  })
}

/**
 * Reads for home when the account opens, since another device may have paid, and after each payment that changed a balance,
 * since its panel may be closed by then. Returns its stop.
 */
export function followHiddenBalances(owner: ConfidentialOwner): () => void {
  const { account } = owner
  let isOver = false
  const read = async () => {
    for (const token of CONFIDENTIAL_TOKENS) {
      const overview = await readOverview(owner, token)
      if (!isOver) showAtHome(account, token, overview)
    }
  }
  /** One after another, so that the latest is what stays. */
  let reading = read().catch(() => undefined)
  const stopEnds = onPaymentEnded((payment) => {
    const { accountId, hash, end } = payment
    if (accountId !== account.id || !changesHiddenBalance(payment) || end.is !== 'done') return
    reading = reading
      .then(() => noteChange(end.hash ?? hash))
      .then(read)
      .catch(() => undefined)
  })
  return () => {
    isOver = true
    stopEnds()
  }
}
