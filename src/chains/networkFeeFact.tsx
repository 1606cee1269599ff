import { commonT } from '#app/i18n/common.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { feeCoinOf } from '#core/chains/feeCoinOf.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatFineAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { sendingT as t } from './texts.ts'

/** For a review: in dollars, or in the network's coin where its price isn't known. */
export function networkFeeFact(
  { about, most }: NetworkFee,
  chainId: string,
  coinPrice: number | null,
  name = commonT('common.networkFee'),
): FactList {
  if (most === 0n) return { [name]: t('feePaid') }
  const { symbol, decimals } = feeCoinOf(chainId)
  const sumOf = (raw: bigint) => {
    const usd = usdValueOf(raw, decimals, coinPrice)
    return usd === null ? `${formatFineAmount(displayNumber(raw, decimals))} ${symbol}` : formatUsd(usd)
  }
  const [usual, highest] = [sumOf(about), sumOf(most)]
  return {
    [name]: (
      <>
        {usual.startsWith('<') ? usual : t('feeAbout', { sum: usual })}
        {highest !== usual && <small>{t('feeMost', { sum: highest })}</small>}
      </>
    ),
  }
}
