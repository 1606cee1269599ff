import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import {
  baseAtoms,
  feeOfPps,
  KURU2_MAX_PRICE,
  type Kuru2MarketParams,
  quoteAtoms,
  toBookPrice2,
  toBookSize2,
} from '#portfolio/kuru/core/kuru2Units.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'

/** A taking buy pays each passive fill rounded up; its deposit covers this many of them. */
const PASSIVE_RECORDS_COVERED = 64n
const SIZE_LIMIT = 2n ** 96n

export interface Kuru2OrderCheck {
  /** In book units. */
  readonly price: bigint
  readonly size: bigint
  /** The order's value in quote atoms. */
  readonly quote: bigint
  /** The atoms that the account must hold free. */
  readonly need: bigint
  readonly needAsset: 'base' | 'quote'
}

export interface Kuru2Fees {
  readonly makerPps: bigint
  readonly takerPps: bigint
}

/** An order that may take can also come to rest, so it is checked at the larger rate. */
export const feeRateFor = ({ makerPps, takerPps }: Kuru2Fees, postOnly: boolean): bigint =>
  postOnly || makerPps > takerPps ? makerPps : takerPps

/** Throws the sentence for an order that the book would refuse. */
export function checkOrder2(
  params: Kuru2MarketParams,
  isBuy: boolean,
  displayPrice: string | number,
  displaySize: string | number,
  feePps: bigint,
  { mayTake = false }: { mayTake?: boolean } = {},
): Kuru2OrderCheck {
  const price = toBookPrice2(displayPrice, params, isBuy)
  const size = toBookSize2(displaySize, params)
  refuseOutOfRange(price, size)

  const { minQuoteNotional: least, maxQuoteNotional: most, quoteDecimals, pricePrecision } = params
  const quote = quoteAtoms(price, size, params)
  if (quote < least) throw new UserError(t('minQuote', { minimum: amountText(least, quoteDecimals) }))
  if (most > 0n && quote > most)
    throw new UserError(t('maxQuote', { maximum: amountText(most, quoteDecimals) }))
  if (!isBuy) return { price, size, quote, need: baseAtoms(size, params), needAsset: 'base' }

  const roundingPerFill = 10n ** BigInt(quoteDecimals) / pricePrecision + 1n
  const cost = mayTake ? quote + quote / 2000n + PASSIVE_RECORDS_COVERED * roundingPerFill : quote
  return { price, size, quote, need: cost + feeOfPps(cost, feePps), needAsset: 'quote' }
}

/** Both protocols keep a price in 32 bits and a size in 96. */
export function refuseOutOfRange(price: bigint, size: bigint): void {
  if (price <= 0n) throw new UserError(t('enterPrice'))
  if (price > KURU2_MAX_PRICE) throw new UserError(t('priceTooLarge'))
  if (size <= 0n) throw new UserError(t('sizeZero'))
  if (size >= SIZE_LIMIT) throw new UserError(t('sizeTooLarge'))
}
