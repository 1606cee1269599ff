import { humanizeError } from '#app/i18n/humanizeError.ts'
import { afterFeeUi, railsFor } from '#core/chains/feeMaths.ts'
import { INTENT_MONAD, INTENT_ORIGINS } from '#intents/core/fixedAssets.ts'
import type { IntentAsset } from '#intents/core/intentTokens.ts'
import { intentQuote, type IntentQuoteInput } from '#intents/intentQuote.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import { hasRail, type HopRequest } from '#privacy/swaps/core/swapRail.ts'
import { ExolixProvider } from '#privacy/swaps/providers/ExolixProvider.ts'
import { type MoneroExit, quoteXmrIn } from '#privacy/swaps/providers/moneroExit.ts'

import type { BridgeRail, BridgeSource, BridgeTarget } from './core/bridgeSources.ts'
import { bridgeInT as t } from './texts.ts'

export interface BridgeWish {
  readonly account: WalletAccount
  readonly source: BridgeSource
  readonly target: BridgeTarget
  /** Decimal text. */
  readonly amount: string
}

/** In whole units: `out` and `fee` of the target, the limits of the source. */
export interface BridgeQuote {
  readonly rail: BridgeRail
  readonly out: number
  /** The wallet's, on the exchange's rail; `out` is what it leaves. */
  readonly fee?: number
  readonly min?: number | undefined
  readonly max?: number | undefined
  readonly etaSec?: number | undefined
  readonly note: string
  /** It didn't answer, and may do so later. */
  readonly failed?: true
}

export const railsOf = ({ source, target }: Pick<BridgeWish, 'source' | 'target'>): BridgeRail[] =>
  railsFor(source.rails.filter(hasRail), target.intentsOnly)

/** Where the coin comes back to when a swap can't be made. */
export const refundAddressOf = (account: WalletAccount, { coin }: BridgeSource): string =>
  account[`${coin}Address`]

/** All rails of the pair at once. One that fails says why in its note. Throws when none has an answer. */
export async function quoteBridge(wish: BridgeWish): Promise<BridgeQuote[]> {
  const errors: unknown[] = []
  const quotes = await Promise.all(
    railsOf(wish).map(async (rail) => {
      try {
        return await QUOTES[rail](wish)
      } catch (error) {
        errors.push(error)
        return { rail, out: 0, note: humanizeError(error, t('bridgeIn.q.none')), failed: true } as const
      }
    }),
  )
  const answered = quotes.filter((quote) => quote !== undefined)
  if (errors.length > 0 && answered.every(({ failed }) => failed)) throw errors[0]
  return answered
}

const QUOTES: Readonly<Record<BridgeRail, (wish: BridgeWish) => Promise<BridgeQuote | undefined>>> = {
  exolix: async (wish) => {
    const offer = await new ExolixProvider().quote(exchangeRequest(wish))
    if (!offer) return undefined
    const { toAmount, minAmount, maxAmount } = offer
    const out = afterFeeUi(toAmount)
    return {
      rail: 'exolix',
      out,
      fee: toAmount - out,
      min: minAmount,
      max: maxAmount > 0 && Number.isFinite(maxAmount) ? maxAmount : undefined,
      note: t(toAmount > 0 ? 'bridgeIn.q.exchange' : 'bridgeIn.q.belowMin'),
    }
  },
  hop: async (wish) => {
    const offer = await quoteXmrIn(exitOf(wish))
    return offer && { rail: 'hop', ...offer, etaSec: undefined, note: t('bridgeIn.q.hop') }
  },
  intents: async (wish) => {
    const { amountOut, timeEstimateSec } = await intentQuote(intentsInput(wish, true))
    return {
      rail: 'intents',
      out: displayNumber(amountOut, onMonad(wish.target).decimals),
      etaSec: timeEstimateSec ?? undefined,
      note: t('bridgeIn.q.solver'),
    }
  },
}

export const exchangeRequest = ({ account, source, target, amount }: BridgeWish): HopRequest => {
  const refundAddress = refundAddressOf(account, source)
  return {
    coinFrom: source.code,
    networkFrom: source.code,
    coinTo: target.code,
    networkTo: 'MONAD',
    amount,
    withdrawalAddress: account.evmAddress,
    ...(refundAddress && { refundAddress }),
    rateType: 'float',
  }
}

export const exitOf = ({ account, source, target, amount }: BridgeWish): MoneroExit => ({
  amount,
  destination: onMonad(target),
  recipient: account.evmAddress,
  solRefund: account.solanaAddress,
  deadlineHours: source.deadlineHours,
  xmrRefund: account.moneroAddress || undefined,
})

export function intentsInput(
  { account, source, target, amount }: BridgeWish,
  dry: boolean,
): IntentQuoteInput {
  const origin = assetIn(INTENT_ORIGINS, source.code)
  const amountRaw = parseAmount(amount, origin.decimals)
  if (typeof amountRaw !== 'bigint') throw new TypeError(`Not an amount: ${amount}`)
  return {
    origin,
    destination: onMonad(target),
    amountRaw,
    refundTo: refundAddressOf(account, source),
    recipient: account.evmAddress,
    deadlineHours: source.deadlineHours,
    dry,
  }
}

export const onMonad = ({ code }: BridgeTarget): IntentAsset => assetIn(INTENT_MONAD, code)

function assetIn(assets: readonly IntentAsset[], symbol: string): IntentAsset {
  const found = assets.find((asset) => asset.symbol === symbol)
  if (!found) throw new Error(`The intents network has no ${symbol}.`)
  return found
}
