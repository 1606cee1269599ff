import { queryClient } from '#app/storage/queryClient.ts'
import { chainLabel } from '#chains/chainLabel.ts'
import { addressOf } from '#intents/core/addressOf.ts'
import { findIntentToken, type IntentToken } from '#intents/core/intentTokens.ts'
import { toRaw } from '#intents/core/toRaw.ts'
import { intentTokensQuery } from '#intents/fetchIntentTokens.ts'
import { previewWithFee } from '#intents/depositFee.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import type { IntentTrade } from '#intents/openOrder.ts'
import type { Payer } from '#intents/payIntentsDeposit.ts'
import { intentsScreenT } from '#intents/screens/texts.ts'
import { UserError } from '#lib/UserError.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { walletPayer } from '#send/walletPayer.ts'
import type { IntentsSwapProps } from '#swap/panelArgs.ts'

import { intentsSwapT as t } from './texts.ts'

type IntentsSwapRequest = Omit<IntentsSwapProps, 'prices' | 'onBack' | 'onClose'>

export interface IntentsSwapPlan {
  readonly trade: IntentTrade
  readonly quote: IntentQuote
  readonly payer: Payer
}

const MOST_NAMED = 6

/** Throws a sentence where nothing prices the pair or pays for it. */
export async function planIntentsSwap(
  { account, from, to, amount, slippageBps, rows }: IntentsSwapRequest,
  signal: AbortSignal,
): Promise<IntentsSwapPlan> {
  const catalogue = await queryClient.fetchQuery(intentTokensQuery).catch((cause: unknown) => {
    throw new UserError(t('err.intentsUnreachable'), { cause })
  })
  const origin = listed(catalogue, from, 'err.noOrigin')
  const destination = listed(catalogue, to, 'err.noDest')
  const row = rows.find(
    ({ chainId, token }) =>
      chainId === from.chainId && token.address.toLowerCase() === from.address.toLowerCase(),
  )
  const payer = walletPayer({ token: origin, row })
  if (!payer) throw new UserError(whyUnpayable(origin))

  const refundTo = addressOf(account, origin.kind)
  if (!refundTo) throw new UserError(intentsScreenT('noRefundAddr', { chain: origin.chainName }))
  const recipient = addressOf(account, destination.kind)
  if (!recipient) throw new UserError(t('err.noReceiveAddr', { chain: destination.chainName }))
  const trade = {
    origin,
    destination,
    amountRaw: toRaw(amount, origin.decimals),
    refundTo,
    recipient,
    slippageBps,
  }
  const quote = await previewWithFee(trade, account, payer?.feeOf, signal)
  if (quote.amountOut <= 0n) throw new UserError(intentsScreenT('noSolver'))
  return { trade, quote, payer }
}

function listed(
  catalogue: readonly IntentToken[],
  { chainId, address, symbol }: PortfolioToken,
  missing: 'err.noOrigin' | 'err.noDest',
): IntentToken {
  const token = findIntentToken(catalogue, chainId, address === 'native' ? null : address)
  if (token) return token
  const chain = chainLabel(chainId)
  const symbols = [...new Set(catalogue.filter((one) => one.chainId === chainId).map((one) => one.symbol))]
  const list = symbols.slice(0, MOST_NAMED).join(', ') + (symbols.length > MOST_NAMED ? '…' : '')
  const more = list ? t('err.carries', { chain, list }) : t('err.noReach', { chain })
  throw new UserError(t(missing, { symbol, chain, more }))
}

function whyUnpayable({ kind, symbol, chainName: chain }: IntentToken): string {
  if (kind === 'evm' || kind === 'solana') return t('err.noBalanceRow', { symbol })
  return t(kind === 'near' || kind === 'starknet' ? 'err.coinOnly' : 'err.useIntentsPanel', { symbol, chain })
}
