import { commonT } from '#app/i18n/common.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { jitoDepositPreview, jitoWithdrawPreview } from '#defi/solanaYield/core/stakePool.ts'
import { jitoStake, jitoUnstake, type JitoView } from '#defi/solanaYield/jito.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { percentOf, tokensOf } from './figures.ts'
import { MoveForm } from './MoveForm.tsx'
import { useSolYieldT } from './texts.ts'
import type { YieldForm } from './useYieldForm.ts'

export function JitoTab({ view, form }: { view: JitoView; form: YieldForm }) {
  const t = useSolYieldT()
  const { apy, rate, jitoSolRaw } = view
  const isIn = form.direction === 'in'
  return (
    <>
      <Facts
        pane
        facts={{
          [t('sol.apy')]: percentOf(apy),
          '1 JitoSOL': `${rate.toFixed(4)} SOL`,
          [t('sol.jito.reserve')]: `${tokensOf(view.reserveAvailable, 9, 0)} SOL`,
          [t('sol.jito.yours')]:
            `${tokensOf(jitoSolRaw, 9)} ≈ ${formatAmount(displayNumber(jitoSolRaw, 9) * rate)} SOL`,
        }}
      />
      <MoveForm
        form={form}
        venue="jito"
        asset={{ symbol: isIn ? 'SOL' : 'JitoSOL', decimals: 9 }}
        available={isIn ? view.solLamports : jitoSolRaw}
        directions={[t('sol.jito.stakeSol'), t('sol.jito.unstakeInstant')]}
        button={t(isIn ? 'sol.jito.stakeBtn' : 'sol.jito.unstakeBtn')}
        notes={(amount) => <Preview view={view} isIn={isIn} amount={amount} />}
        prepare={isIn ? jitoStake : jitoUnstake}
      />
    </>
  )
}

function Preview({
  view: { state, reserveAvailable },
  isIn,
  amount,
}: {
  view: JitoView
  isIn: boolean
  amount: bigint
}) {
  const t = useSolYieldT()
  if (amount === 0n) return <p className="z-note">{t(isIn ? 'sol.jito.infoIn' : 'sol.jito.infoOut')}</p>
  if (isIn)
    return (
      <Facts
        facts={{
          [commonT('common.getAbout')]:
            `${tokensOf(jitoDepositPreview(state, amount).poolTokens, 9)} JitoSOL`,
        }}
      />
    )
  const { lamports, feePoolTokens } = jitoWithdrawPreview(state, amount)
  const { dividend, divisor } = state.solWithdrawalFee
  const pct = percentOf(Number(dividend) / Math.max(1, Number(divisor)), 1)
  return (
    <>
      <Facts
        facts={{
          [commonT('common.getAbout')]: `${tokensOf(lamports, 9)} SOL`,
          [t('sol.jito.instantFee', { pct })]: `${tokensOf(feePoolTokens, 9)} JitoSOL`,
        }}
      />
      {lamports > reserveAvailable && <Notice tone="bad">{t('sol.jito.reserveShort')}</Notice>}
    </>
  )
}
