/*
 * Loads the loop snapshot and the owner's coins, ranks the loops for the person's wishes and lays
 * out inputs, market rows and the chosen market's detail. The wishes live in the outer component,
 * and every control below sends a partial change back up to it. From them the board is rebuilt for
 * all kinds, one entry is picked to show, and the detail view hands its final choice to the
 * caller's `action`. While `frozen` is set, the controls are disabled and an already loaded board
 * stays up through a failed refresh.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { hostHas } from '#config/deployment/backend.ts'
import { pctText } from '#defi/lending/loops/core/figureTexts.ts'
import { isSnapshotStale } from '#defi/lending/loops/core/loopDocuments.ts'
import { LOOP_KINDS, type LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopMarket, LoopSnapshot } from '#defi/lending/loops/core/LoopMarket.ts'
import { amountIn, depositCoinOf, monCoin } from '#defi/lending/loops/core/loopAmount.ts'
import { debtUnitUsd } from '#defi/lending/loops/core/marketFigures.ts'
import { buildLoopBoard, netAprOf } from '#defi/lending/loops/core/model/buildLoopBoard.ts'
import { useLoopHistory, useLoopSnapshot } from '#defi/lending/loops/markets/useLoopDocuments.ts'
import type { ChosenLoop } from '#defi/lending/loops/send/LoopSequence.ts'
import type { LoopSigner } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'

import { FinderInputs, type Wanted } from './FinderInputs.tsx'
import { LoopMarketDetail } from './LoopMarketDetail.tsx'
import { LoopMarketRows } from './LoopMarketRows.tsx'
import { useDepositCoins } from './useDepositCoins.ts'
import { useShownEntry } from './useShownEntry.ts'

interface Props {
  signer: LoopSigner
  initialAmount?: string | undefined
  /** While something is sent, nothing that would replace its action area can be chosen. */
  frozen: boolean
  /**
   * Draws the area that sends the loop. It gets the snapshot that the choice was worked out from,
   * and whether that snapshot is out of date.
   */
  action: (chosen: ChosenLoop, snapshot: LoopSnapshot, stale: boolean) => ReactNode
}

export function LoopFinder(props: Props) {
  const t = useLoopT()
  const { data: snapshot, isError, isPending, isFetching, refetch } = useLoopSnapshot()
  const coins = useDepositCoins(props.signer, snapshot)
  // Kept above the board so that the wishes outlast it when a placeholder or the error view takes
  // its place.
  const [wanted, setWanted] = useState<Wanted>({
    typed: undefined,
    profile: 'balanced',
    horizonDays: 180,
    kind: 'max-loop',
    marketId: undefined,
  })
  // The early returns have to stay below the hooks, because React needs the same hooks to run on
  // each render.
  if (!hostHas('/loops.json')) return null
  if (isPending) return <FinderGhost />
  // A failed refresh hides even a snapshot that is still held, except while frozen: replacing the
  // board then would unmount the action area in the middle of sending.
  if (!snapshot || (isError && !props.frozen)) {
    return (
      <Empty title={t('error.title')} text={t('error.body')}>
        <BigButton variant="ghost" busy={isFetching} onClick={() => void refetch()}>
          {t('retry')}
        </BigButton>
      </Empty>
    )
  }
  // The balances shape the proposed amount, so the board waits for their first reading.
  if (!coins) return <FinderGhost />
  return (
    <Board
      {...props}
      snapshot={snapshot}
      coins={coins}
      wanted={wanted}
      onChange={(change) => setWanted({ ...wanted, ...change })}
    />
  )
}

/** With both columns, which give the panel its width. */
const FinderGhost = () => (
  <Columns>
    <GhostRows count={5} />
    <GhostRows count={5} />
  </Columns>
)

function Board({
  initialAmount,
  snapshot,
  coins: { now: held, first },
  wanted,
  onChange,
  frozen,
  action,
}: Props & {
  snapshot: LoopSnapshot
  coins: NonNullable<ReturnType<typeof useDepositCoins>>
  wanted: Wanted
  /**
   * Fields that are not named keep their value, while one given as undefined is cleared, as
   * `marketId` is when the kind changes.
   */
  onChange: (change: Partial<Wanted>) => void
}) {
  const t = useLoopT()
  const history = useLoopHistory().data
  const now = useNow()
  const { profile, horizonDays, kind } = wanted
  const { monUsd } = snapshot
  // What the person typed wins over the amount that the panel was opened with. That opening amount
  // is read as an amount of `monCoin`, not dollars, and counts as absent when it normalises to an
  // empty text.
  const typed = useMemo(() => {
    const text = normalizeAmountText(initialAmount)
    return wanted.typed ?? (text ? { text, coin: monCoin(monUsd), inUsd: false } : undefined)
  }, [wanted.typed, initialAmount, monUsd])
  const board = useMemo(() => {
    // The equity is worked out per market, because markets can take different coins. A coin
    // without a positive price counts as 0. The balance as first read is used, so a later change
    // in what is held does not shift a proposed amount and reorder the board.
    const equityOf = (market: LoopMarket) => {
      const coin = depositCoinOf(market, monUsd)
      return coin.usd > 0 ? Number(amountIn(coin, typed, first[coin.address]?.most)) : 0
    }
    return buildLoopBoard(snapshot.markets, { equity: 0, equityOf, profile, horizonDays })
  }, [snapshot, monUsd, typed, first, profile, horizonDays])
  const entries = board[kind]
  const entry = useShownEntry(entries, wanted, frozen)
  // With no entry to name a coin, the field keeps the coin that the amount was typed in, or falls
  // back to `monCoin`.
  const coin = entry ? depositCoinOf(entry.pick.market, monUsd) : (typed?.coin ?? monCoin(monUsd))
  // Depends on the ticking clock, so it can turn true without a new snapshot arriving.
  const stale = isSnapshotStale(snapshot, now)

  // The first entry of a kind stands for it in the list; a kind without entries shows a short text
  // in place of a rate.
  const kindRow = (id: LoopKind) => {
    const [best] = board[id]
    return {
      id,
      name: t(`kind.${id}`),
      note: t(`kind.${id}.sub`),
      value: best ? pctText(netAprOf(best)) : t('none.short'),
    }
  }
  // The age is in whole minutes, so 150,000 ms gives 3. It is held at 0 or more because `now`
  // moves only every 15 seconds and can lag behind a snapshot that has just been made.
  const footer = [
    t('footer.asof', { age: Math.max(0, Math.round((now - snapshot.generatedAt) / 60_000)) }),
    stale && t('footer.stale'),
    snapshot.errors.length > 0 && t('footer.partial', { n: snapshot.errors.length }),
    t('footer.disclaimer'),
  ]
  // The detail view is keyed by kind, market and profile. Changing one of these remounts it and
  // resets its sliders, while a new amount or horizon leaves them where they are.
  return (
    <>
      <Columns>
        <>
          <FinderInputs
            wanted={wanted}
            typed={typed}
            coin={coin}
            amount={amountIn(coin, typed, first[coin.address]?.most)}
            held={held[coin.address]}
            disabled={frozen}
            onChange={onChange}
          />
          <Section title={t('input.kind')}>
            <RadioRows
              label={t('input.kind')}
              rows={LOOP_KINDS.map(kindRow)}
              chosen={kind}
              disabled={frozen}
              onChoose={(id) => onChange({ kind: id, marketId: undefined })}
            />
          </Section>
          {entry && (
            <LoopMarketRows
              entries={entries}
              chosen={entry}
              monUsd={monUsd}
              disabled={frozen}
              onChoose={(id) => onChange({ marketId: id })}
            />
          )}
        </>
        {entry ? (
          <LoopMarketDetail
            key={`${kind} ${entry.pick.market.id} ${profile}`}
            entry={entry}
            profile={profile}
            horizonDays={horizonDays}
            unitUsd={debtUnitUsd(entry.pick.market, monUsd)}
            history={history?.markets[entry.pick.market.id] ?? []}
            action={(chosen) => action(chosen, snapshot, stale)}
          />
        ) : (
          <p className="z-text">{t('none.long')}</p>
        )}
      </Columns>
      <p className="z-note z-center">{joinSentences(...footer)}</p>
    </>
  )
}

/** A generator that has stopped keeps serving the same document, so only the clock shows that it ages. */
function useNow(): number {
  // `Date.now` is passed uncalled, so React calls it once for the starting value.
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 15_000)
    return () => clearInterval(timer)
  }, [])
  return now
}
