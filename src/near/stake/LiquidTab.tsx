import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { OnceKnown } from '#app/ui/OnceKnown.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import { above, MILLI_NEAR } from '#near/core/yocto.ts'
import { nearFigure } from '#near/figures.ts'
import { NoBalances } from '#near/NoBalances.tsx'

import {
  instantEstimate,
  META_POOL_GAS,
  metaPoolLiquidUnstake,
  metaPoolStake,
  type MetaPoolState,
  metaPoolUnstake,
  metaPoolWithdraw,
  nearValueOf,
  readMetaPool,
} from './metaPool.ts'
import { parseNearAmount, StakeAmount, type StakeInput } from './StakeAmount.tsx'
import { StakeButton } from './StakeButton.tsx'
import type { StakeTabProps } from './tabProps.ts'
import { useStakeT } from './texts.ts'
import type { StakeRun } from './useStakeRun.ts'

const RESERVE = 100n * MILLI_NEAR

export function LiquidTab({ account, freeYocto, initial, runner }: StakeTabProps) {
  const t = useStakeT()
  const title = usePanelName()('nearstake')
  const common = useCommonT()
  const [side, setSide] = useState(initial.side ?? 'stake')
  const [text, setText] = useState(normalizeAmountText(initial.amount))
  const {
    data: pool,
    error,
    refetch,
    isFetchedAfterMount,
  } = useQuery({
    queryKey: ['near-metapool', account.nearAddress],
    queryFn: () => readMetaPool(account.nearAddress),
    staleTime: 60_000,
    refetchOnMount: 'always',
  })
  // Unstaking takes its price and its Max from this read, so one from before the tab opened won't do.
  const isFresh = isFetchedAfterMount && !error
  const input: StakeInput =
    side === 'stake'
      ? { text, symbol: 'NEAR', most: freeYocto && above(freeYocto, RESERVE), held: freeYocto }
      : { text, symbol: 'stNEAR', most: isFresh ? pool?.stNear : undefined }
  const { raw, missing = null } = parseNearAmount(input)
  const { blocked } = runner.action
  return (
    <OnceKnown isKnown={Boolean(pool || error)}>
      {pool && <Holding pool={pool} isFresh={isFresh} runner={runner} />}
      <Segments
        label={t('stake.side')}
        choices={[
          { id: 'stake', text: common('act.stake') },
          { id: 'unstake', text: t('stake.unstake') },
        ]}
        chosen={side}
        disabled={blocked}
        onChoose={(chosen) => {
          setSide(chosen)
          setText('')
        }}
      />
      <StakeAmount
        input={input}
        onChange={setText}
        maxPlaces={side === 'stake' ? 6 : undefined}
        disabled={blocked}
      />
      {side === 'unstake' ? (
        pool && (
          <Unstake
            pool={pool}
            raw={raw}
            missing={isFresh ? missing : null}
            instant={initial.instant ?? true}
            runner={runner}
          />
        )
      ) : (
        <>
          <p className="z-note">{t('stake.note.stake')}</p>
          <StakeButton
            gas={META_POOL_GAS}
            id="stake"
            runner={runner}
            disabled={!pool || raw === 0n}
            missing={pool && freeYocto !== undefined ? missing : null}
            task={(signer) => metaPoolStake(signer, raw)}
            doneText={t('stake.done.staked', { amount: nearFigure(raw) })}
          >
            {raw > 0n ? t('stake.stakeAmount', { amount: nearFigure(raw) }) : title}
          </StakeButton>
          {freeYocto === undefined && <NoBalances account={account} />}
        </>
      )}
      {error ? (
        <Notice tone="bad" again={() => void refetch()}>
          {humanizeError(error)}
        </Notice>
      ) : (
        !isFetchedAfterMount && <Notice icon="clock">{t('stake.readingMetaPool')}</Notice>
      )}
    </OnceKnown>
  )
}

interface PoolProps {
  pool: MetaPoolState
  runner: StakeRun
}

function Holding({ pool, isFresh, runner }: PoolProps & { isFresh: boolean }) {
  const t = useStakeT()
  const { stNear, unstakedWaiting, canWithdraw } = pool
  const waiting = { amount: nearFigure(unstakedWaiting) }
  return (
    <>
      <Facts
        pane
        facts={{
          [t('stake.youHold')]:
            `${nearFigure(stNear)} stNEAR ≈ ${nearFigure(nearValueOf(stNear, pool))} NEAR`,
          '1 stNEAR': `${nearFigure(pool.stNearPrice)} NEAR`,
        }}
      />
      {unstakedWaiting > 0n && (
        <Notice tone={canWithdraw ? 'good' : 'wait'}>
          {t(canWithdraw ? 'stake.unbonding.ready' : 'stake.unbonding.waiting', waiting)}
        </Notice>
      )}
      {unstakedWaiting > 0n && canWithdraw && (
        <StakeButton
          quiet
          gas={META_POOL_GAS}
          id="withdraw"
          runner={runner}
          disabled={!isFresh}
          task={metaPoolWithdraw}
          doneText={t('stake.done.withdrewUnbonded')}
        >
          {t('stake.withdraw')}
        </StakeButton>
      )}
    </>
  )
}

function Unstake({
  pool,
  raw,
  missing,
  instant,
  runner,
}: PoolProps & { raw: bigint; missing: string | null; instant: boolean }) {
  const t = useStakeT()
  const [way, setWay] = useState<'instant' | 'delayed'>(instant ? 'instant' : 'delayed')
  const nearOut = (yocto: bigint) => raw > 0n && `≈ ${nearFigure(yocto)} NEAR`
  const unstake = way === 'instant' ? metaPoolLiquidUnstake : metaPoolUnstake
  return (
    <>
      <RadioRows
        label={t('stake.way')}
        rows={[
          {
            id: 'instant',
            name: t('stake.instant', { fee: (pool.liquidUnstakeFeeBps / 100).toFixed(2) }),
            value: nearOut(instantEstimate(raw, pool)),
          },
          { id: 'delayed', name: t('stake.delayed'), value: nearOut(nearValueOf(raw, pool)) },
        ]}
        chosen={way}
        onChoose={setWay}
        disabled={runner.action.blocked}
      />
      <p className="z-note">{t(`stake.note.${way}`)}</p>
      {way === 'delayed' && pool.unstakedWaiting > 0n && (
        <Notice tone="wait">
          {t('stake.waitsAnew', {
            amount: nearFigure(pool.unstakedWaiting),
            time: t('stake.unbondingTime'),
          })}
        </Notice>
      )}
      <StakeButton
        gas={META_POOL_GAS}
        id="unstake"
        runner={runner}
        disabled={raw === 0n}
        missing={missing}
        task={(signer) => unstake(signer, raw, pool)}
        doneText={t(`stake.done.${way}`, { amount: nearFigure(raw) })}
      >
        {t(way === 'instant' ? 'stake.unstakeNow' : 'stake.startUnstaking')}
      </StakeButton>
    </>
  )
}
