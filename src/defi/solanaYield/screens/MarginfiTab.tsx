import { Facts } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import {
  ACCOUNT_RENT,
  marginfiDeposit,
  type MarginfiView,
  marginfiWithdraw,
} from '#defi/solanaYield/marginfi.ts'

import { percentOf, tokensOf } from './figures.ts'
import { LendForm } from './LendForm.tsx'
import { useSolYieldT } from './texts.ts'
import type { YieldForm } from './useYieldForm.ts'

export function MarginfiTab({ view, form }: { view: MarginfiView; form: YieldForm }) {
  const t = useSolYieldT()
  const { positions, isAccountUnknown, unknownBalances } = view
  const rows = view.banks.map(({ meta, apy, totalDeposits, walletRaw }) => ({
    meta,
    apy,
    walletRaw,
    depositedRaw: positions.find((one) => one.meta.bank === meta.bank)?.amount ?? 0n,
    facts: {
      [t('sol.mfi.lendingApy')]: percentOf(apy),
      [t('sol.totalDeposits')]: `${tokensOf(totalDeposits, meta.decimals, 0)} ${meta.symbol}`,
    },
  }))
  const figuresOf = ({ meta: { decimals }, amount, liability }: MarginfiView['positions'][number]) => (
    <>
      {amount > 0n && `+${tokensOf(amount, decimals)} `}
      {liability > 0n && (
        <Money tone="bad">{t('sol.mfi.borrowed', { amount: tokensOf(liability, decimals) })}</Money>
      )}
    </>
  )
  return (
    <>
      <LendForm
        form={form}
        venue="marginfi"
        rows={rows}
        rent={view.accounts.length > 0 ? 0n : ACCOUNT_RENT}
        deposit={marginfiDeposit}
        withdraw={marginfiWithdraw}
      >
        {isAccountUnknown ? (
          <Notice tone="wait">{t('sol.mfi.unsearched')}</Notice>
        ) : (
          form.direction === 'in' &&
          view.accounts.length === 0 && <p className="z-note">{t('sol.mfi.first')}</p>
        )}
        {view.hasLiabilities && (
          <Notice tone="wait" icon="warn">
            {t('sol.mfi.liabilities')}
          </Notice>
        )}
        {unknownBalances > 0 && <p className="z-note">{t('sol.mfi.unknown', { count: unknownBalances })}</p>}
      </LendForm>
      {positions.length > 0 && (
        <Section title={t('sol.mfi.yours')}>
          <Facts pane facts={Object.fromEntries(positions.map((one) => [one.meta.symbol, figuresOf(one)]))} />
        </Section>
      )}
    </>
  )
}
