import type { ReactNode } from 'react'

import { Choices } from '#app/ui/Choices.tsx'
import { type FactList, Facts } from '#app/ui/Facts.tsx'
import type { YieldTransaction } from '#defi/solanaYield/simulateThenSend.ts'

import { percentOf, tokensOf } from './figures.ts'
import { MoveForm } from './MoveForm.tsx'
import { useSolYieldT } from './texts.ts'
import type { YieldForm } from './useYieldForm.ts'

interface LendRow<Meta> {
  meta: Meta
  apy: number
  facts: FactList
  walletRaw: bigint
  depositedRaw: bigint
}

interface LendFormProps<Meta> {
  form: YieldForm
  venue: 'kamino' | 'marginfi'
  rows: readonly LendRow<Meta>[]
  rent: bigint
  /** What to know about the wallet's account there. */
  children: ReactNode
  deposit: (wallet: string, meta: Meta, amount: bigint) => Promise<YieldTransaction>
  withdraw: (wallet: string, meta: Meta, amount: bigint, everything: boolean) => Promise<YieldTransaction>
}

export function LendForm<Meta extends { symbol: string; decimals: number }>({
  form,
  venue,
  rows,
  rent,
  children,
  deposit,
  withdraw,
}: LendFormProps<Meta>) {
  const t = useSolYieldT()
  const row = rows.find(({ meta }) => meta.symbol === form.symbol) ?? rows[0]
  if (!row) return <p className="z-note">{t('sol.unreachable')}</p>
  const { meta, walletRaw, depositedRaw } = row
  const { symbol, decimals } = meta
  const isIn = form.direction === 'in'
  const withdrawalNote = (everything: boolean) =>
    depositedRaw === 0n
      ? t('sol.noDeposit', { symbol })
      : t(`sol.withdraw${everything ? 'All' : 'Part'}${symbol === 'SOL' ? 'Sol' : ''}`, {
          amount: tokensOf(depositedRaw, decimals),
          symbol,
        })
  return (
    <>
      <Choices
        label={t('sol.asset')}
        choices={rows.map((one) => ({
          id: one.meta.symbol,
          text: t('sol.assetApy', { symbol: one.meta.symbol, apy: percentOf(one.apy) }),
        }))}
        chosen={symbol}
        onChoose={(chosen) => form.change({ symbol: chosen, text: '' })}
      />
      <Facts pane facts={row.facts} />
      <MoveForm
        form={form}
        venue={venue}
        asset={meta}
        available={isIn ? walletRaw : depositedRaw}
        rent={rent}
        directions={[t('sol.deposit'), t('sol.withdraw')]}
        button={t(isIn ? 'sol.depositSym' : 'sol.withdrawSym', { symbol })}
        notes={(_, everything) => (
          <>
            {children}
            {!isIn && <p className="z-note">{withdrawalNote(everything)}</p>}
          </>
        )}
        prepare={(wallet, amount, everything) =>
          isIn ? deposit(wallet, meta, amount) : withdraw(wallet, meta, amount, everything)
        }
      />
    </>
  )
}
