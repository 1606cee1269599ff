import { hashKey } from '@tanstack/react-query'

import { queryClient } from '#app/storage/queryClient.ts'
import { onPaymentEnded } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { changesHiddenBalance, keepHiddenBalance } from '#portfolio/private/hiddenBalances.ts'
import { tokenSearchDueSince } from '#portfolio/searchTokensAnew.ts'
import { portfolioQueryKey } from '#portfolio/usePortfolio.ts'
import { homeHoldings, usdPriceIn } from '#send/rules/homeHoldings.ts'

import type { ConfidentialOwner } from './ConfidentialVersion.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from './confidentialTokens.ts'
import { noteChange } from './contracts/freshRead.ts'
import { isMovable, type MovableOverview, type Overview, readOverview } from './panel/readOverview.ts'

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

/** Somebody may pay into one at any time, which nobody else can see. */
const EVERY_MS = 10 * 60_000

/** With home's own loads, and after each payment: its panel may be closed by then. Returns its stop. */
export function followHiddenBalances(owner: ConfidentialOwner): () => void {
  const { account } = owner
  let isOver = false
  let readAt = -Infinity
  const opened = new Map<ConfidentialToken, MovableOverview>()
  /** Where a balance is kept takes many questions. It stays there, so only what is in it is read again. */
  const readOne = async (token: ConfidentialToken) => {
    const last = opened.get(token)
    opened.delete(token)
    const overview = last
      ? { ...last, balance: await last.version.load(owner, last.wrapper) }
      : await readOverview(owner, token)
    if (overview && isMovable(overview)) opened.set(token, overview)
    return overview
  }
  const read = async () => {
    if (isOver) return
    const startedAt = Date.now()
    for (const token of CONFIDENTIAL_TOKENS) {
      const overview = await readOne(token)
      if (!isOver) showAtHome(account, token, overview)
    }
    readAt = startedAt
  }
  /** One after another, so that the latest is what stays. */
  let reading = read().catch(() => undefined)
  const readWhenDue = async () => {
    if (readAt < Math.max(Date.now() - EVERY_MS, tokenSearchDueSince())) await read()
  }
  const home = hashKey(portfolioQueryKey(account))
  const stopLoads = queryClient.getQueryCache().subscribe((event) => {
    const isLoaded = event.type === 'updated' && event.action.type === 'success' && !event.action.manual
    if (isLoaded && event.query.queryHash === home) reading = reading.then(readWhenDue).catch(() => undefined)
  })
  const stopEnds = onPaymentEnded((payment) => {
    const { accountId, hash, end } = payment
    if (accountId !== account.id || !changesHiddenBalance(payment) || end.is !== 'done') return
    reading = reading
      .then(() => noteChange(end.hash ?? hash))
      .then(() => opened.clear())
      .then(read)
      .catch(() => undefined)
  })
  return () => {
    isOver = true
    stopLoads()
    stopEnds()
  }
}
