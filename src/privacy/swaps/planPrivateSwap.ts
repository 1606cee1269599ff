import { feeWalletHasAccount } from '#chains/solana/solanaFee.ts'
import { chainById } from '#core/chains/chains.ts'
import { afterFee } from '#core/chains/feeMaths.ts'
import { type DepositFee, withDepositFee } from '#intents/depositFee.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { marketPriceOf } from '#portfolio/market/marketPriceOf.ts'
import { rowPayer } from '#send/walletPayer.ts'
import { askOutPrice } from '#swap/review/askOutPrice.ts'
import { newerPrice } from '#swap/review/reviewTrade.ts'

import { intentsAssetFor } from './core/intentsAssetFor.ts'
import { EXOLIX_NETWORK, type PrivacyOutput } from './core/privacyOutputs.ts'
import { hasRail, type HopQuote, type HopRequest } from './core/swapRail.ts'
import type { SwapRails } from './swapRails.ts'
import { privacySwapT as t } from './texts.ts'

export interface SwapWish {
  readonly account: WalletAccount
  readonly row: PortfolioRow
  readonly output: PrivacyOutput
  readonly amountRaw: bigint
  readonly recipient: string
  /** How the recipient is named on the screen. */
  readonly recipientName: string
}

export interface PrivateSwapPlan extends SwapWish {
  readonly quote: HopQuote
  readonly others: readonly HopQuote[]
  /** For the order on the rail of `quote`. */
  readonly request: HopRequest
  /** What is paid and what arrives, in dollars at the market's price: all rails can be dear at once. */
  readonly payUsd: number | null
  readonly outUsd: number | null
  /** What the network takes for the deposit, on an EVM network. */
  readonly depositFee?: DepositFee | undefined
}

/** The best rail for it, or the reason why there is none. */
export async function planPrivateSwap(wish: SwapWish, rails: SwapRails): Promise<PrivateSwapPlan | string> {
  const { row, output } = wish
  const { symbol } = row.token
  const request = requestOf(wish)
  if (!request) return t('pv.err.chainUnavailable', { chain: row.chainName })
  const net = { ...request, amount: netAmount(wish) }
  const depositFee = rowPayer(row).feeOf({ account: wish.account, amount: request.amount })
  // A failure only matters where somebody makes the swap.
  depositFee.catch(() => undefined)
  const takesExchange = !output.intentsOnly && canTakeFee(row)
  const takesIntents =
    hasRail('intents') &&
    intentsAssetFor(request.coinFrom, request.networkFrom) &&
    intentsAssetFor(output.code, output.network)
  let silence: unknown
  const [exchange, intents, price, payNow] = await Promise.all([
    takesExchange ? rails.exolix.quote(net).catch((error: unknown) => void (silence = error)) : undefined,
    takesIntents ? rails.intents.quote(request) : undefined,
    marketPriceOf(output.code),
    askOutPrice(row.token),
  ])
  const takesHop = exchange === undefined && hasRail('hop') && output.code === 'XMR'
  const offers = [exchange, intents, takesHop ? await rails.hop.quote(request) : undefined].filter(isOffer)
  const [quote, ...others] = offers.toSorted((a, b) => b.toAmount - a.toAmount)
  // Below its minimum the exchange prices nothing.
  const { minAmount = 0, fromAmount = '' } = quote ?? exchange ?? {}
  if (minAmount > Number(fromAmount)) return t('pv.err.minimum', { min: formatAmount(minAmount, 6), symbol })
  if (!quote && silence) throw silence
  if (!quote) return t('pv.err.noRoute', { from: symbol, to: output.label })
  const payPrice = newerPrice(payNow, row.usd === null ? null : row.usd / row.ui)
  const plan = {
    ...wish,
    quote,
    others,
    request: quote.provider === 'exolix' ? net : request,
    payUsd: usdValueOf(wish.amountRaw, row.token.decimals, payPrice),
    outUsd: price === null ? null : price * quote.toAmount,
  }
  return withDepositFee(Promise.resolve(plan), depositFee)
}

const isOffer = (quote: HopQuote | undefined): quote is HopQuote => quote !== undefined && quote.toAmount > 0

function requestOf({ account, row, output, amountRaw, recipient }: SwapWish): HopRequest | undefined {
  const { chainId, token } = row
  const networkFrom = EXOLIX_NETWORK.get(chainId)
  if (networkFrom === undefined) return undefined
  return {
    coinFrom: token.symbol,
    networkFrom,
    coinTo: output.code,
    networkTo: output.network,
    amount: amountText(amountRaw, token.decimals),
    withdrawalAddress: recipient,
    refundAddress: chainId === 'solana' ? account.solanaAddress : account.evmAddress,
    bridgeRefundAddress: account.solanaAddress,
  }
}

/** On the exchange's rail the wallet's fee comes out of the amount; the others carry it in their price. */
const netAmount = ({ row, amountRaw }: SwapWish) => amountText(afterFee(amountRaw), row.token.decimals)

/** The exchange can't carry the wallet's fee, so it is offered only where that can be taken beside it. */
function canTakeFee({ chainId, token }: PortfolioRow): boolean {
  const kind = chainById(chainId)?.kind
  return kind === 'evm' || (kind === 'solana' && feeWalletHasAccount(token.address))
}
