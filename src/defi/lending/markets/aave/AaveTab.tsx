/*
 * Lists the Aave assets of an account for one side, supply or borrow, under a health bar and a
 * total. side picks the row component, the total and the filter together. The rows share one
 * source of fold state and get the whole loan, since their limits depend on more than their own
 * asset. If a price is missing, the health bar gets no figures rather than misleading ones.
 */
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { fmtUsd } from '#defi/lending/markets/core/figures.ts'
import { canBorrow, canSupply } from '#defi/lending/markets/core/reserveConfig.ts'
import { HealthBar } from '#defi/lending/markets/screens/HealthBar.tsx'
import { ListHead } from '#defi/lending/markets/screens/ListHead.tsx'
import { useLendT } from '#defi/lending/markets/screens/texts.ts'
import { UnreadNotice } from '#defi/lending/markets/screens/UnreadNotice.tsx'
import { useOpenRow } from '#defi/lending/markets/screens/useOpenRow.ts'

import { type AaveAccount, isPartlyRead } from './aaveReads.ts'
import { BorrowRow } from './BorrowRow.tsx'
import { SupplyRow } from './SupplyRow.tsx'

export function AaveTab({ side, loan }: { side: 'supply' | 'borrow'; loan: AaveAccount }) {
  const t = useLendT()
  const fold = useOpenRow()
  const { healthFactor: hf, collateralUsd, debtUsd, positions, isUnpriced } = loan
  // Summed from the positions, because collateralUsd needn't equal it: a supplied asset may not
  // count as collateral.
  const suppliedUsd = positions.reduce((sum, one) => sum + one.suppliedUsd, 0)
  // An asset stays listed while something is held in it, even if the pool takes no new supplies or
  // loans, so that it can still be withdrawn or repaid. Closed to supplies with 3 supplied it
  // shows, with 0 it doesn't.
  const [AssetRow, total, shown] =
    side === 'supply'
      ? [SupplyRow, suppliedUsd, positions.filter((one) => canSupply(one.reserve.config) || one.supplied > 0)]
      : [BorrowRow, debtUsd, positions.filter((one) => canBorrow(one.reserve.config) || one.borrowed > 0)]
  return (
    <>
      <HealthBar
        loan={
          isUnpriced
            ? undefined
            : { hf, collateral: collateralUsd, debt: debtUsd, headroom: loan.availableBorrowsUsd }
        }
        extra={hf === null && suppliedUsd > 0 && !isUnpriced ? t('lend.hf.noDebt') : undefined}
      />
      {isPartlyRead(loan) && <UnreadNotice />}
      <ListHead figures={t('lend.aaveVariable')}>
        {renderRichText(t(`lend.${side}.total`, { amount: fmtUsd(total) }), {
          v: (sum) => <Money>{sum}</Money>,
        })}
      </ListHead>
      {side === 'borrow' && collateralUsd <= 0 && <p className="z-note">{t('lend.borrow.supplyFirst')}</p>}
      {side === 'supply' && shown.length === 0 && <p className="z-note">{t('lend.supply.none')}</p>}
      {shown.length > 0 && (
        <Rows>
          {shown.map((position) => (
            <AssetRow
              key={position.reserve.asset}
              position={position}
              loan={loan}
              fold={fold(position.reserve.asset)}
            />
          ))}
        </Rows>
      )}
    </>
  )
}
