import { useState } from 'react'

import { Check } from '#app/ui/Check.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { ALL, borrowMaxText, valueOf } from '#defi/lending/markets/core/amounts.ts'
import {
  curvanceHeadroom,
  curvanceLiquidationLtv,
  projectCurvanceHealth,
} from '#defi/lending/markets/core/curvanceHealth.ts'
import { fmtApy, wholePercent } from '#defi/lending/markets/core/figures.ts'
import { fmtHealth, type HealthFactor } from '#defi/lending/markets/core/health.ts'
import { AssetMark } from '#defi/lending/markets/screens/AssetMark.tsx'
import { useLend2T } from '#defi/lending/markets/screens/lend2Texts.ts'
import { LendAmountInput } from '#defi/lending/markets/screens/LendAmountInput.tsx'
import { LendButton } from '#defi/lending/markets/screens/LendButton.tsx'
import { useLendT } from '#defi/lending/markets/screens/texts.ts'
import { useFields } from '#defi/lending/markets/screens/useFields.ts'
import type { Fold } from '#defi/lending/markets/screens/useOpenRow.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import {
  curvanceBorrow,
  curvanceDeposit,
  curvancePostLent,
  curvanceRepay,
  curvanceWithdraw,
} from './curvanceActions.ts'
import type { CurvanceToken } from './loadCurvanceMarkets.ts'
import type { CurvanceMarketPosition, CurvanceTokenPosition } from './readCurvanceUser.ts'

interface Props {
  token: CurvanceToken
  loan: CurvanceMarketPosition | undefined
  bufferBps: number | undefined
  holdSeconds: number
}

/** `change` says what an amount of whole tokens adds to debt and collateral, in whole tokens too. */
function projection(
  { token, loan, bufferBps }: Props,
  riskyBelow: number,
  change: (amount: number) => { debt?: number; collateral?: number } | undefined,
) {
  if (!loan) return undefined
  const after = (amount: number) => {
    const changed = change(amount)
    if (!changed) return undefined
    const debtUsd = (changed.debt ?? 0) * token.assetPrice
    const collateralUsd = (changed.collateral ?? 0) * token.assetPrice
    const inUsd = { debtUsd, collateralUsd, collReqSoftBps: token.collReqSoft }
    return projectCurvanceHealth(loan.health, loan.softUsdNoDebt, inUsd, bufferBps)
  }
  return { now: loan.health.healthFactor, after, riskyBelow }
}

export function CurvanceTokenRow({ fold, ...props }: Props & { fold: Fold }) {
  const t = useLendT()
  const t2 = useLend2T()
  const fields = useFields()
  const { token, loan } = props
  const { asset } = token
  const held = loan?.tokens.get(token.cToken)
  const holding = held?.shares
    ? t2('lend2.curv.postedLent', {
        posted: formatFineAmount(held.postedAssets),
        lent: formatFineAmount(held.lentAssets),
      })
    : t('lend.wallet', { amount: formatFineAmount(held?.wallet) })
  const ltvs = {
    ltv: wholePercent(token.collRatio),
    liq: wholePercent(curvanceLiquidationLtv(token.collReqSoft)),
  }
  return (
    <UnfoldRow
      {...fold}
      mark={<AssetMark asset={asset} size={24} />}
      name={`${asset.symbol} (${token.symbol})`}
      wholeNote
      note={
        <>
          {token.canCollateralize ? t2('lend2.ltvLiq', ltvs) : t2('lend2.curv.notCollateral')}
          <br />
          {holding}
          {held && held.debt > 0 && ` · ${t2('lend2.owe', { amount: formatFineAmount(held.debt) })}`}
        </>
      }
      under={
        token.canBorrow
          ? `${fmtApy(token.supplyApy)} / ${fmtApy(token.borrowApy)}`
          : t2('lend2.curv.collOnly')
      }
    >
      {(token.canMint || token.canCollateralize) && (
        <Depositing {...props} walletRaw={held?.walletRaw ?? 0n} />
      )}
      {held && held.shares > held.posted && token.canCollateralize && (
        <LendButton act={(lender) => curvancePostLent(lender, held)}>
          {t2('lend2.curv.postLent', { symbol: asset.symbol, amount: formatFineAmount(held.lentAssets) })}
        </LendButton>
      )}
      {held && held.shares > 0n && <Withdrawing {...props} held={held} />}
      {token.canBorrow && <Borrowing {...props} />}
      {held && held.debtRaw > 0n && (
        <LendAmountInput
          {...fields.repay(asset, held.debtRaw, held.walletRaw)}
          placeholder={t2('lend2.repayPh', {
            symbol: asset.symbol,
            owe: formatFineAmount(held.debt),
            wallet: formatFineAmount(held.wallet),
          })}
          act={(lender, amount) => curvanceRepay(lender, token, amount)}
        />
      )}
    </UnfoldRow>
  )
}

function Depositing(props: Props & { walletRaw: bigint }) {
  const t2 = useLend2T()
  const fields = useFields()
  const { token } = props
  const [wantsToPost, setWantsToPost] = useState(true)
  const posts = wantsToPost && token.canCollateralize
  const hint = (_: string, after: HealthFactor | undefined) => {
    if (!token.canMint) return t2('lend2.curv.paused')
    if (!posts) return t2('lend2.curv.lendHint', { apy: fmtApy(token.supplyApy) })
    const earning = token.canBorrow ? '' : 'NoEarn'
    return typeof after === 'number'
      ? t2(`lend2.curv.collHintHf${earning}`, { hf: fmtHealth(after) })
      : t2(`lend2.curv.collHint${earning}`)
  }
  return (
    <>
      {token.canCollateralize && token.canBorrow && (
        <Check checked={wantsToPost} onChange={setWantsToPost}>
          {t2('lend2.curv.postToggle')}
        </Check>
      )}
      <LendAmountInput
        {...fields.fromWallet(token.asset, props.walletRaw)}
        verb={t2(posts ? 'lend2.curv.depositColl' : 'lend2.curv.lend')}
        disabled={!token.canMint}
        health={projection(props, 0, (collateral) => (posts ? { collateral } : undefined))}
        hint={hint}
        act={(lender, amount) => curvanceDeposit(lender, token, amount, posts)}
      />
    </>
  )
}

function Withdrawing(props: Props & { held: CurvanceTokenPosition }) {
  const t = useLendT()
  const t2 = useLend2T()
  const fields = useFields()
  const { token, held, holdSeconds } = props
  const { asset, liquidity } = token
  const isHeld = holdSeconds > 0 && held.posted > 0n
  const hint = (text: string, after: HealthFactor | undefined) => {
    if (isHeld)
      return t2('lend2.curv.lockedHint', {
        min: Math.ceil(holdSeconds / 60),
        amount: formatFineAmount(held.lentAssets),
      })
    if (text === ALL) return t2('lend2.curv.redeemAll')
    if (typeof after !== 'number') return t2('lend2.curv.withdrawHint')
    return t2(after < 1 ? 'lend2.curv.drawsHfReject' : 'lend2.curv.drawsHf', { hf: fmtHealth(after) })
  }
  const idle = {
    symbol: asset.symbol,
    amount: formatFineAmount(held.assets),
    idle: formatFineAmount(liquidity),
  }
  return (
    <LendAmountInput
      verb={t('lend.act.withdraw')}
      symbol={asset.symbol}
      placeholder={
        liquidity < held.assets ? t2('lend2.curv.withdrawPhIdle', idle) : fields.upTo(asset, held.assets)
      }
      max={isHeld ? amountText(held.lentRaw, asset.decimals) : ALL}
      health={projection(props, 1.1, (amount) =>
        amount > held.lentAssets ? { collateral: -amount } : undefined,
      )}
      hint={hint}
      act={(lender, amount) => curvanceWithdraw(lender, held, amount)}
    />
  )
}

function Borrowing(props: Props) {
  const t = useLendT()
  const t2 = useLend2T()
  const fields = useFields()
  const { token, loan } = props
  const { asset, assetPrice, liquidity } = token
  const hasCollateral = loan !== undefined && loan.health.collateralUsd > 0
  const most = loan && assetPrice > 0 ? curvanceHeadroom(loan.health) / assetPrice : 0
  const lendable = { symbol: asset.symbol, amount: formatFineAmount(liquidity, 2) }
  const hint = (_: string, after: HealthFactor | undefined) => {
    if (!hasCollateral) return t2('lend2.curv.postFirst', lendable)
    return typeof after === 'number'
      ? fields.borrowHint(after, token.borrowApy)
      : t2('lend2.curv.borrowHint', lendable)
  }
  return (
    <LendAmountInput
      verb={t('lend.act.borrow')}
      symbol={asset.symbol}
      placeholder={fields.upTo(asset, most, 4)}
      max={borrowMaxText(Math.min(most, liquidity), asset.decimals)}
      disabled={!hasCollateral}
      fits={(text) => valueOf(text) <= liquidity * 1.0001}
      health={hasCollateral ? projection(props, 1.5, (debt) => ({ debt })) : undefined}
      hint={hint}
      act={(lender, amount) => curvanceBorrow(lender, token, amount)}
    />
  )
}
