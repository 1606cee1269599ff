import { commonT } from '#app/i18n/common.ts'
import { formatAmountShort } from '#app/i18n/feeShortText.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import { sendingT } from '#chains/texts.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { meshDict } from '#mesh/texts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { coinPriceOf } from '#portfolio/core/usdPriceOf.ts'

import type { Transfer } from './adapters/transferAdapter.ts'
import { TRANSFER_ADAPTERS } from './adapters/transferAdapters.ts'
import { PayingAccount } from './PayingAccount.tsx'
import type { useSendT } from './texts.ts'

/** What the payment costs, and who pays it. */
export function reviewFacts(
  { account, chain, token, raw, feeRaw, feeChoice, offline }: Transfer,
  portfolio: Portfolio | undefined,
  t: ReturnType<typeof useSendT>,
): FactList {
  const { gasToken, kind } = chain
  const feePrice = coinPriceOf(chain.id, portfolio)
  const feeUsd = usdValueOf(feeRaw, gasToken.decimals, feePrice)
  const totalUsd = usdValueOf(raw + feeRaw, gasToken.decimals, feePrice)
  // Solana's fee is fixed; elsewhere the network says in the end what it takes.
  const exact = kind === 'solana'
  const fee = `${formatAmountShort(displayNumber(feeRaw, gasToken.decimals))} ${gasToken.symbol}`
  const from = {
    [t('review.from')]: (
      <PayingAccount account={account} address={TRANSFER_ADAPTERS[kind].addressOf(account)} />
    ),
  }
  if (feeChoice?.mode === 'sponsored') return { [commonT('common.networkFee')]: sendingT('feePaid'), ...from }
  return {
    [offline ? meshDict.t('send.feeMax') : commonT(exact ? 'common.networkFee' : 'common.networkFeeMost')]: (
      <>
        <Money>{fee}</Money>{' '}
        <small>{feeUsd === null ? t('review.noGasPrice', gasToken) : formatUsd(feeUsd)}</small>
      </>
    ),
    [t(exact ? 'review.total' : 'review.totalEst')]: token.address === 'native' && (
      <>
        <Money>
          {formatAmount(displayNumber(raw + feeRaw, token.decimals), 8)} {token.symbol}
        </Money>{' '}
        {totalUsd !== null && <small>{formatUsd(totalUsd)}</small>}
      </>
    ),
    ...from,
  }
}
