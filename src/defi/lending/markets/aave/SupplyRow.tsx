/*
 * Shows one asset as a row that unfolds into a supply field and, if something is supplied, a
 * withdraw field. Supplying draws on the wallet, while withdrawing is limited by both the supplied
 * amount and what the account's debt lets go. The withdraw field stays when a reserve is closed to
 * new supplies. If the loan is unpriced, that field shows no health, as it couldn't be worked out.
 */
import { Money } from '#app/ui/Money.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { ALL, valueOf, withdrawMaxText } from '#defi/lending/markets/core/amounts.ts'
import { fmtApy, fmtUsd, wholePercent } from '#defi/lending/markets/core/figures.ts'
import { maxWithdrawUsd, projectHealth } from '#defi/lending/markets/core/health.ts'
import { canSupply } from '#defi/lending/markets/core/reserveConfig.ts'
import { AssetMark } from '#defi/lending/markets/screens/AssetMark.tsx'
import { LendAmountInput } from '#defi/lending/markets/screens/LendAmountInput.tsx'
import { useLendT } from '#defi/lending/markets/screens/texts.ts'
import { useFields } from '#defi/lending/markets/screens/useFields.ts'
import type { Fold } from '#defi/lending/markets/screens/useOpenRow.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import { supplyAave, withdrawAave } from './aaveActions.ts'
import type { AaveAccount, AavePosition } from './aaveReads.ts'

/**
 * Also the props of BorrowRow, so AaveTab can render either one in the same way. loan is the whole
 * account, because the limits of one asset depend on the others.
 */
export interface AaveRowProps {
  position: AavePosition
  loan: AaveAccount
  fold: Fold
}

export function SupplyRow({ position, loan, fold }: AaveRowProps) {
  const t = useLendT()
  const fields = useFields()
  const { reserve, supplied } = position
  const { symbol, priceUsd, config } = reserve
  const threshold = config.liquidationThreshold
  const apy = fmtApy(reserve.supplyApy)
  // The smaller of two limits: with 5 supplied, a price of 3,000 and 6,000 dollars free to leave,
  // 2 can go. The tiny floor keeps a price of 0 from dividing by zero, which could turn the result
  // into NaN.
  const mostOut = Math.min(supplied, maxWithdrawUsd(loan, threshold) / Math.max(priceUsd, 1e-12))
  return (
    <UnfoldRow
      {...fold}
      mark={<AssetMark asset={{ symbol, address: reserve.asset }} />}
      name={symbol}
      wholeNote
      note={
        supplied > 0
          ? t('lend.supply.row', { amount: formatFineAmount(supplied), value: fmtUsd(position.suppliedUsd) })
          : `LTV ${wholePercent(config.ltv)}%`
      }
      value={<Money tone="good">{apy}</Money>}
      under={t('lend.wallet', { amount: formatFineAmount(position.wallet) })}
    >
      {canSupply(config) && (
        <LendAmountInput
          {...fields.fromWallet(reserve, position.walletRaw)}
          verb={t('lend.act.supply')}
          placeholder={t('lend.supply.ph', { symbol })}
          hint={(text) => {
            const usd = valueOf(text) * priceUsd
            return usd > 0
              ? t('lend.supply.hintAmt', { value: fmtUsd(usd), pct: wholePercent(threshold), apy })
              : t('lend.supply.hint', { symbol })
          }}
          act={(lender, amount) => supplyAave(lender, reserve, amount)}
        />
      )}
      {supplied > 0 && (
        <LendAmountInput
          verb={t('lend.act.withdraw')}
          symbol={symbol}
          placeholder={fields.upTo(reserve, mostOut)}
          max={withdrawMaxText(mostOut, supplied, reserve.decimals)}
          health={
            loan.isUnpriced
              ? undefined
              : {
                  now: loan.healthFactor,
                  // Collateral leaves, hence the minus sign. The asset's own threshold goes along,
                  // since taking out a coin with a low threshold hurts health less than the same
                  // value in one with a high threshold.
                  after: (amount) =>
                    projectHealth(loan, { collateralUsd: -amount * priceUsd, collateralLt: threshold }),
                  riskyBelow: 1.1,
                }
          }
          hint={(text, after) =>
            text === ALL
              ? t('lend.withdraw.all')
              : fields.withdrawHint(after, (hf) => t('lend.hfAfter.poolReject', hf))
          }
          act={(lender, amount) => withdrawAave(lender, reserve, amount)}
        />
      )}
    </UnfoldRow>
  )
}
