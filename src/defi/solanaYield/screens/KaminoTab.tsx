import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { KAMINO_RENT, kaminoDeposit, type KaminoView, kaminoWithdraw } from '#defi/solanaYield/kamino.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { percentOf, tokensOf } from './figures.ts'
import { LendForm } from './LendForm.tsx'
import { useSolYieldT } from './texts.ts'
import type { YieldForm } from './useYieldForm.ts'

export function KaminoTab({
  view: { reserves, obligation, positions, borrows, ltv },
  form,
}: {
  view: KaminoView
  form: YieldForm
}) {
  const t = useSolYieldT()
  const rows = reserves.map(({ meta, supplyApy, apySource, totalSupplyUsd, walletRaw }) => ({
    meta,
    walletRaw,
    apy: supplyApy,
    depositedRaw: positions.find((one) => one.meta.reserve === meta.reserve)?.liquidity ?? 0n,
    facts: {
      [t('sol.kamino.supplyApy', { source: apySource === 'api' ? 'Kamino' : t('sol.kamino.curve') })]:
        percentOf(supplyApy),
      [t('sol.totalDeposits')]: totalSupplyUsd !== null && formatUsd(totalSupplyUsd),
    },
  }))
  const list = borrows.map(({ symbol, valueUsd }) => `${symbol} ${formatUsd(valueUsd)}`).join(', ')
  const held = positions.map(
    ({ meta, liquidity, valueUsd }) =>
      [meta.symbol, `${tokensOf(liquidity, meta.decimals)} ≈ ${formatUsd(valueUsd)}`] as const,
  )
  return (
    <>
      <LendForm
        form={form}
        venue="kamino"
        rows={rows}
        rent={obligation ? 0n : KAMINO_RENT}
        deposit={kaminoDeposit}
        withdraw={kaminoWithdraw}
      >
        {form.direction === 'in' && !obligation && <p className="z-note">{t('sol.kamino.first')}</p>}
        {list && (
          <Notice tone="wait" icon="warn">
            {t('sol.kamino.borrows', { list, ltv: percentOf(ltv) })}
          </Notice>
        )}
      </LendForm>
      {held.length > 0 && (
        <Section title={t('sol.kamino.yours')}>
          <Facts pane facts={Object.fromEntries(held)} />
        </Section>
      )}
      {obligation && obligation.deposits.length > held.length && (
        <p className="z-note">{t('sol.kamino.unlisted')}</p>
      )}
    </>
  )
}
