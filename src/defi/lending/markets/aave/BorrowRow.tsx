/*
 * Shows one asset as a row that unfolds into a borrow field and, if there is debt, a repay field.
 * Borrowing needs the reserve to allow it; the repay field depends on the debt alone, so it stays
 * when borrowing is paused. Amounts typed in the coin are turned into US dollars with priceUsd to
 * compare them with the account's limits, and sending is left to borrowAave and repayAave.
 */
import { Money } from '#app/ui/Money.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { borrowMaxText, valueOf } from '#defi/lending/markets/core/amounts.ts'
import { fmtApy, fmtUsd } from '#defi/lending/markets/core/figures.ts'
import { maxBorrowUsd, projectHealth } from '#defi/lending/markets/core/health.ts'
import { canBorrow } from '#defi/lending/markets/core/reserveConfig.ts'
import { AssetMark } from '#defi/lending/markets/screens/AssetMark.tsx'
import { LendAmountInput } from '#defi/lending/markets/screens/LendAmountInput.tsx'
import { useLendT } from '#defi/lending/markets/screens/texts.ts'
import { useFields } from '#defi/lending/markets/screens/useFields.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import { borrowAave, repayAave } from './aaveActions.ts'
import type { AaveRowProps } from './SupplyRow.tsx'

export function BorrowRow({ position, loan, fold }: AaveRowProps) {
  const t = useLendT()
  const fields = useFields()
  const { reserve, borrowed } = position
  const { symbol, priceUsd } = reserve
  const isOpen = canBorrow(reserve.config)
  // From dollars to coins: 500 at a price of 2 gives 250. Without a price the limit is 0, where
  // dividing would give Infinity or NaN. The check in fits uses availableBorrowsUsd itself with
  // 0.01 percent of slack, so 1,000 of room lets 1,000.10 through.
  const most = priceUsd > 0 ? maxBorrowUsd(loan) / priceUsd : 0
  return (
    <UnfoldRow
      {...fold}
      mark={<AssetMark asset={{ symbol, address: reserve.asset }} />}
      name={symbol}
      wholeNote
      note={
        borrowed > 0
          ? t('lend.borrow.oweRow', {
              amount: formatFineAmount(borrowed),
              value: fmtUsd(position.borrowedUsd),
            })
          : t('lend.borrow.price', { price: fmtUsd(priceUsd, priceUsd < 2 ? 4 : 2) })
      }
      value={<Money tone="wait">{fmtApy(reserve.borrowApy)}</Money>}
      under={isOpen ? t('lend.borrow.upTo', { amount: formatFineAmount(most, 4) }) : t('lend.borrow.paused')}
    >
      {isOpen && (
        <LendAmountInput
          verb={t('lend.act.borrow')}
          symbol={symbol}
          placeholder={t('lend.borrow.ph', { symbol })}
          max={borrowMaxText(most, reserve.decimals)}
          fits={(text) => valueOf(text) * priceUsd <= loan.availableBorrowsUsd * 1.0001}
          health={{
            now: loan.healthFactor,
            // New debt is added to the loan: 100 coins at 2 dollars raise it by 200 with the
            // collateral unchanged.
            after: (amount) => projectHealth(loan, { debtUsd: amount * priceUsd }),
            riskyBelow: 1.5,
          }}
          hint={(_, after) =>
            typeof after === 'number'
              ? fields.borrowHint(after, reserve.borrowApy)
              : t('lend.borrow.hint', { symbol })
          }
          act={(lender, amount) => borrowAave(lender, reserve, amount)}
        />
      )}
      {borrowed > 0 && (
        <LendAmountInput
          {...fields.repay(reserve, position.borrowedRaw, position.walletRaw)}
          placeholder={t('lend.wallet', { amount: formatFineAmount(position.wallet) })}
          act={(lender, amount) => repayAave(lender, reserve, amount)}
        />
      )}
    </UnfoldRow>
  )
}
