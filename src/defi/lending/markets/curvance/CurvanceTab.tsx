import { useEffect, useState } from 'react'

import { Notice } from '#app/ui/Notice.tsx'
import { PairMark } from '#app/ui/PairMark.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { LEND_CHAIN } from '#config/deployment/lending.ts'
import { cooldownLeft, curvanceHeadroom } from '#defi/lending/markets/core/curvanceHealth.ts'
import { fmtApy, fmtUsd } from '#defi/lending/markets/core/figures.ts'
import { fmtHealth } from '#defi/lending/markets/core/health.ts'
import { AssetMark } from '#defi/lending/markets/screens/AssetMark.tsx'
import { HealthBar } from '#defi/lending/markets/screens/HealthBar.tsx'
import { useLend2T } from '#defi/lending/markets/screens/lend2Texts.ts'
import { ListHead } from '#defi/lending/markets/screens/ListHead.tsx'
import { useLendT } from '#defi/lending/markets/screens/texts.ts'
import { type Fold, useOpenRow } from '#defi/lending/markets/screens/useOpenRow.ts'

import { CurvanceTokenRow } from './CurvanceTokenRow.tsx'
import type { CurvanceMarket, CurvanceToken } from './loadCurvanceMarkets.ts'
import type { CurvanceUserState } from './readCurvanceUser.ts'

interface Props {
  market: CurvanceMarket
  user: CurvanceUserState | undefined
}

export function CurvanceTab({ markets, user }: { markets: readonly CurvanceMarket[]; user: Props['user'] }) {
  const t2 = useLend2T()
  const fold = useOpenRow()
  if (markets.length === 0) return <p className="z-note">{t2('lend2.curv.none')}</p>
  return (
    <>
      {!user && <Notice tone="bad">{t2('lend2.curv.userUnknown')}</Notice>}
      <ListHead figures={t2('lend2.apyHeader')}>{t2('lend2.curv.header')}</ListHead>
      <Rows>
        {markets.map((market) => (
          <CurvanceMarketRow key={market.address} market={market} user={user} fold={fold(market.address)} />
        ))}
      </Rows>
    </>
  )
}

const symbolsOf = (tokens: readonly CurvanceToken[]) => tokens.map(({ asset }) => asset.symbol)
const pictureOf = ({ asset: { symbol, address } }: CurvanceToken) => ({
  symbol,
  address,
  chainId: LEND_CHAIN,
})

function heldIn({ market, user }: Props) {
  const all = [...(user?.markets.get(market.address)?.tokens.values() ?? [])]
  return all.filter(({ shares, debtRaw }) => shares > 0n || debtRaw > 0n)
}

function CurvanceMarketRow({ fold, ...props }: Props & { fold: Fold }) {
  const t2 = useLend2T()
  const { market, user } = props
  const [first, second] = market.tokens
  const borrowable = market.tokens.filter(({ canBorrow }) => canBorrow)
  const [lead] = borrowable
  const standing = () => {
    const health = user?.markets.get(market.address)?.health
    const held = heldIn(props)
    if (health && health.debtUsd > 0)
      return t2('lend2.curv.debtRow', { debt: fmtUsd(health.debtUsd), hf: fmtHealth(health.healthFactor) })
    if (held.length > 0)
      return t2('lend2.you', {
        amount: fmtUsd(held.reduce((sum, one) => sum + one.assets * one.token.assetPrice, 0)),
      })
    return lead && t2('lend2.curv.borrowList', { symbols: symbolsOf(borrowable).join(', ') })
  }
  return (
    <UnfoldRow
      {...fold}
      mark={
        first &&
        (second ? (
          <PairMark base={pictureOf(first)} quote={pictureOf(second)} />
        ) : (
          <AssetMark asset={first.asset} />
        ))
      }
      name={symbolsOf(market.tokens).join(' / ')}
      wholeNote
      note={
        <>
          TVL {fmtUsd(market.tvlUsd, 0)}
          <br />
          {standing()}
        </>
      }
      value={lead ? `${fmtApy(lead.supplyApy)} / ${fmtApy(lead.borrowApy)}` : t2('lend2.curv.noBorrowing')}
    >
      <OpenMarket {...props} />
    </UnfoldRow>
  )
}

function OpenMarket({ market, user }: Props) {
  const t = useLendT()
  const t2 = useLend2T()
  const fold = useOpenRow()
  const [nowMs, setNowMs] = useState(Date.now)
  useEffect(() => {
    const clock = setInterval(() => setNowMs(Date.now()), 1_000)
    return () => clearInterval(clock)
  }, [])
  const loan = user?.markets.get(market.address)
  const health = loan?.health
  const holdSeconds = health ? cooldownLeft(health.cooldownUntil, nowMs / 1_000) : 0
  const remark = () => {
    if (holdSeconds > 0)
      return t2('lend2.curv.locked', { min: Math.floor(holdSeconds / 60), sec: holdSeconds % 60 })
    return health?.healthFactor === null && health.collateralUsd > 0 ? t('lend.hf.noDebt') : undefined
  }
  return (
    <>
      {health && (heldIn({ market, user }).length > 0 || health.debtUsd > 0) && (
        <HealthBar
          loan={{
            hf: health.healthFactor,
            collateral: health.collateralUsd,
            debt: health.debtUsd,
            headroom: curvanceHeadroom(health),
          }}
          extra={remark()}
        />
      )}
      <Rows>
        {market.tokens.map((token) => (
          <CurvanceTokenRow
            key={token.cToken}
            token={token}
            loan={loan}
            bufferBps={user?.auctionBufferBps}
            holdSeconds={holdSeconds}
            fold={fold(token.cToken)}
          />
        ))}
      </Rows>
    </>
  )
}
