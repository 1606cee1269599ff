import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import { formatUsdPrice } from '#lib/format/usd.ts'

const { t } = defineDictionary({
  en: { unchecked: 'unchecked', priceUnchecked: '{price}, unchecked' },
  zh: { unchecked: '未核实', priceUnchecked: '{price}，未核实' },
  ja: { unchecked: '未確認', priceUnchecked: '{price}、未確認' },
  ko: { unchecked: '미확인', priceUnchecked: '{price}, 미확인' },
})

export interface MarketPrice {
  priceUsd: number | null
  /** Too little stands behind it. */
  uncheckedPrice?: number | null | undefined
}

/** The price of one token, wherever a market may have named one that counts for nothing. */
export function priceText({ priceUsd, uncheckedPrice }: MarketPrice): string {
  return !priceUsd && uncheckedPrice
    ? t('priceUnchecked', { price: formatUsdPrice(uncheckedPrice) })
    : formatUsdPrice(priceUsd)
}

/** Stands for what a holding is worth. */
export const uncheckedText = (): string => t('unchecked')
