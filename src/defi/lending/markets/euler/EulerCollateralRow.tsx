import type { Address } from 'viem'

import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { ALL, withdrawMaxText } from '#defi/lending/markets/core/amounts.ts'
import { projectEulerHealth } from '#defi/lending/markets/core/eulerHealth.ts'
import { fmtApy, fmtUsd, wholePercent } from '#defi/lending/markets/core/figures.ts'
import { AssetMark } from '#defi/lending/markets/screens/AssetMark.tsx'
import { useLend2T } from '#defi/lending/markets/screens/lend2Texts.ts'
import { LendAmountInput } from '#defi/lending/markets/screens/LendAmountInput.tsx'
import { LendButton } from '#defi/lending/markets/screens/LendButton.tsx'
import { useLendT } from '#defi/lending/markets/screens/texts.ts'
import { useFields } from '#defi/lending/markets/screens/useFields.ts'
import type { Fold } from '#defi/lending/markets/screens/useOpenRow.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import { eulerDeposit, eulerDisableCollateral, eulerEnableCollateral, eulerWithdraw } from './eulerActions.ts'
import { backedLoan, isHeldBlind, mostCollateralOut } from './eulerLimits.ts'
import type { EulerCollateral } from './eulerMarkets.ts'
import type { EulerAccountState, EulerPosition } from './readEulerAccount.ts'

interface Props {
  position: EulerPosition
  state: EulerAccountState
}

export function EulerCollateralRow({
  market,
  terms,
  position,
  state,
  fold,
}: Props & { market: Address; terms: EulerCollateral; fold: Fold }) {
  const t = useLendT()
  const t2 = useLend2T()
  const fields = useFields()
  const { vault, supplied, collateralEnabled } = position
  const { asset, price } = vault
  const owesNothing = !state.controller || state.controller.health?.liability === 0
  const usd = price !== null && vault.uoaLabel === 'USD' ? supplied * price : undefined
  const idle =
    supplied > 0 ? t2('lend2.euler.notEnabled') : t2('lend2.earns', { apy: fmtApy(vault.supplyApy) })
  return (
    <UnfoldRow
      {...fold}
      mark={<AssetMark asset={asset} size={24} />}
      name={`${asset.symbol} (${vault.symbol})`}
      wholeNote
      note={
        <>
          {t2('lend2.ltvLiq', {
            ltv: wholePercent(terms.borrowLtv),
            liq: wholePercent(terms.liquidationLtv),
          })}
          <br />
          {supplied > 0
            ? t2('lend2.youRow', { amount: formatFineAmount(supplied), value: fmtUsd(usd) })
            : t('lend.wallet', { amount: formatFineAmount(position.wallet) })}
        </>
      }
      under={collateralEnabled ? t2('lend2.euler.enabled') : idle}
    >
      <LendAmountInput
        {...fields.fromWallet(asset, position.walletRaw)}
        verb={t('lend.act.deposit')}
        hint={() => t2('lend2.euler.collDepositHint', { symbol: vault.symbol })}
        act={(lender, amount) => eulerDeposit(lender, vault, amount, market)}
      />
      {supplied > 0 && !collateralEnabled && (
        <LendButton act={(lender) => eulerEnableCollateral(lender, vault.address)}>
          {t2('lend2.euler.enable')}
        </LendButton>
      )}
      {collateralEnabled && owesNothing && (
        <LendButton act={(lender) => eulerDisableCollateral(lender, vault.address)}>
          {t2('lend2.euler.disable')}
        </LendButton>
      )}
      <CollateralWithdrawal position={position} state={state} />
    </UnfoldRow>
  )
}

export function CollateralWithdrawal({ position, state }: Props) {
  const t = useLendT()
  const t2 = useLend2T()
  const fields = useFields()
  const { vault, supplied } = position
  const { asset, price } = vault
  if (supplied === 0) return null
  if (isHeldBlind(position, state)) return <p className="z-note">{t2('lend2.euler.healthUnknown')}</p>
  const loan = backedLoan(position, state)
  const most = mostCollateralOut(position, state)
  return (
    <LendAmountInput
      verb={t('lend.act.withdraw')}
      symbol={asset.symbol}
      placeholder={fields.upTo(asset, most)}
      max={withdrawMaxText(most, supplied, asset.decimals)}
      health={
        loan && price
          ? {
              now: loan.health.healthFactor,
              after: (amount) =>
                projectEulerHealth(loan.health, {
                  collateral: -amount * price,
                  liquidationLtv: loan.ltv.liquidation,
                }),
              riskyBelow: 1.1,
            }
          : undefined
      }
      hint={(text, after) =>
        text === ALL
          ? t2('lend2.euler.redeemAllDebt')
          : fields.withdrawHint(after, (hf) => t2('lend2.hfAfter.vaultReject', hf))
      }
      act={(lender, amount) => eulerWithdraw(lender, vault, amount)}
    />
  )
}
