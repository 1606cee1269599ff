import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { AmountLead } from '#app/ui/AmountLead.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { useChainPartsT } from './texts.ts'

interface CoinBalanceProps {
  symbol: string
  /** Nothing while it is unknown. */
  amount: number | null | undefined
  usd: number | null | undefined
  /** The network's name, when it didn't answer. */
  silent?: string | false | undefined
  children?: ReactNode
}

export function CoinBalance({ symbol, amount, usd, silent, children }: CoinBalanceProps) {
  const t = useChainPartsT()
  const common = useCommonT()
  return (
    <section className="z-group" aria-label={common('common.balance')}>
      <AmountLead
        mark={null}
        amount={formatAmount(amount, 6)}
        symbol={symbol}
        note={formatUsd(amount === 0 ? 0 : usd)}
      />
      {silent && <Notice tone="wait">{t('unavailable', { network: silent })}</Notice>}
      {children}
    </section>
  )
}
