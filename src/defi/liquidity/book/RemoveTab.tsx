import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import type { Address } from 'viem'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import { RangeBar } from '#app/ui/trade/RangeBar.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { formatUnitsText } from '#defi/core/unitsText.ts'
import { useActFee } from '#defi/useActFee.ts'
import { emphasised } from '#defi/liquidity/emphasised.tsx'
import { useLiquidityT } from '#defi/liquidity/texts.ts'
import type { LiquidityAction } from '#defi/liquidity/useLiquidityAction.ts'

import { binPrice, portionOf, REMOVE_PORTIONS } from './core/binMath.ts'
import { priceText } from './core/figures.ts'
import { removeLbLiquidity } from './lbActions.ts'
import { LbPoolMark } from './LbPoolMark.tsx'
import { type LbPool, lbPosition, type LbPosition, pairName } from './lbReads.ts'
import type { LbPoolState } from './poolState.ts'
import { useLbT } from './texts.ts'
import { LB_POSITIONS } from './useLbPositions.ts'

interface RemoveTabProps {
  pool: LbPool
  state: LbPoolState | undefined
  /** The account's positions in all pools, near their prices. */
  positions: readonly LbPosition[]
  owner: Address
  run: LiquidityAction
}

export function RemoveTab({ pool, positions, owner, ...rest }: RemoveTabProps) {
  const t = useLbT()
  const search = useQuery({
    queryKey: [LB_POSITIONS, owner, pool.address],
    queryFn: async () => (await lbPosition(activeChain(LIQUIDITY_CHAIN), pool, owner)) ?? null,
    retry: false,
  })
  const near = positions.find((held) => held.pool.address === pool.address)
  const position = search.data === undefined ? near : search.data
  return (
    <>
      {search.isError && (
        <>
          <Notice tone="bad">{t('lfj.positionsUnreadable')}</Notice>
          <Button intent="ghost" onClick={() => void search.refetch()}>
            {t('lfj.readAgain')}
          </Button>
        </>
      )}
      {position && <Removal position={position} {...rest} />}
      {!position && search.isFetching && <Notice tone="wait">{t('lfj.scanning')}</Notice>}
      {position === null && !search.isFetching && (
        <Empty
          title={t('lfj.noLiquidity', { pair: pairName(pool) })}
          text={positions.length > 0 && t('lfj.yoursHint')}
        />
      )}
    </>
  )
}

function Removal({ position, state, run }: Pick<RemoveTabProps, 'state' | 'run'> & { position: LbPosition }) {
  const t = useLbT()
  const [bps, setBps] = useState(10_000)
  const [receiveNative, setReceiveNative] = useState(true)
  const { pool, bins } = position
  const paidAs = (side: string, symbol: string) =>
    receiveNative && state?.nativeSide === side ? 'MON' : symbol
  const returned = {
    amountX: formatUnitsText(portionOf(position.amountX, bps), pool.decimalsX),
    symbolX: paidAs('x', pool.symbolX),
    amountY: formatUnitsText(portionOf(position.amountY, bps), pool.decimalsY),
    symbolY: paidAs('y', pool.symbolY),
  }
  const review = useActFee(run.account, [pool.address, bps, receiveNative], (provider) =>
    removeLbLiquidity(provider, { pool, bps, receiveNative }),
  )
  return (
    <>
      <HeldBins position={position} activeId={state?.activeId ?? pool.activeId} />
      <p className="z-label">{t('lfj.howMuch')}</p>
      <Segments
        label={t('lfj.howMuch')}
        choices={REMOVE_PORTIONS.map((id) => ({ id, text: `${id / 100}%` }))}
        chosen={bps}
        onChoose={(id: number) => setBps(id)}
        disabled={run.action.busy}
      />
      <p className="z-text">{emphasised(t('lfj.youGet', returned))}</p>
      {state?.nativeSide && (
        <Check checked={receiveNative} onChange={setReceiveNative} disabled={run.action.busy}>
          {t('lfj.receiveNative')}
        </Check>
      )}
      <Facts facts={review.facts} />
      <ConfirmButton
        about={[pool.address, bps, receiveNative]}
        disabled={run.blocked}
        onClick={() => run.start(review.act)}
      >
        {t(bins.length === 1 ? 'lfj.removeFrom.one' : 'lfj.removeFrom.other', {
          pct: bps / 100,
          count: bins.length,
        })}
      </ConfirmButton>
      <p className="z-note">
        {joinSentences(t('lfj.removeNote'), state?.nativeSide && t('lfj.removeTaxNote'))}
      </p>
    </>
  )
}

function HeldBins({
  position: { pool, bins, amountX, amountY },
  activeId,
}: {
  position: LbPosition
  activeId: number
}) {
  const t = useLbT()
  const shared = useLiquidityT()
  const ids = bins.map(({ id }) => id)
  const inRange = ids.includes(activeId)
  const point = (at: number) => ({ at, text: priceText(binPrice(at, pool)) })
  return (
    <PositionCard
      label={pairName(pool)}
      head={{
        mark: <LbPoolMark pool={pool} />,
        name: pairName(pool),
        note: t('lfj.binsActive', { count: bins.length, bin: activeId }),
        value: (
          <Tag tone={inRange ? 'good' : 'bad'}>
            {shared(inRange ? 'shared.inRange' : 'shared.outOfRange')}
          </Tag>
        ),
      }}
      gauge={
        <RangeBar
          lower={point(Math.min(...ids))}
          upper={point(Math.max(...ids) + 1)}
          now={point(activeId)}
          inRange={inRange}
        />
      }
      figures={{
        [t('lfj.abovePrice', { symbol: pool.symbolX })]: formatUnitsText(amountX, pool.decimalsX),
        [t('lfj.belowPrice', { symbol: pool.symbolY })]: formatUnitsText(amountY, pool.decimalsY),
      }}
    />
  )
}
