import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { nearFigure } from '#near/figures.ts'

import { poolDisplayName } from './stakingPools.ts'
import { parseNearAmount, StakeAmount, type StakeInput } from './StakeAmount.tsx'
import { StakeButton } from './StakeButton.tsx'
import { useStakeT } from './texts.ts'
import type { StakeRun } from './useStakeRun.ts'
import {
  DUST,
  POOL_GAS,
  readMyStakes,
  type StakePosition,
  unstakeFromPool,
  withdrawFromPool,
} from './validatorStaking.ts'

export function MyValidators({ accountId, runner }: { accountId: string; runner: StakeRun }) {
  const t = useStakeT()
  const [editing, setEditing] = useState<string>()
  const { data, isPending, isFetching } = useQuery({
    queryKey: ['near-my-stakes', accountId],
    queryFn: () => readMyStakes(accountId),
    staleTime: 30_000,
    refetchOnMount: 'always',
  })
  return (
    <Section title={t('stake.yourValidators')}>
      <div className="z-group">
        {data?.positions.map((position) => {
          const { poolId, staked } = position
          const canEdit = staked >= DUST && editing !== poolId && !runner.action.blocked
          return (
            <div key={poolId} className="z-group" role="group" aria-label={poolId}>
              <Rows>
                <Row
                  name={poolDisplayName(poolId)}
                  note={`${nearFigure(staked)} NEAR`}
                  {...(canEdit && { go: t('stake.unstake'), onClick: () => setEditing(poolId) })}
                />
              </Rows>
              <Unstaked position={position} isReading={isFetching} runner={runner} />
              {editing === poolId && (
                <UnstakeEditor position={position} runner={runner} onCancel={() => setEditing(undefined)} />
              )}
            </div>
          )
        })}
        {isPending && <Notice icon="clock">{t('stake.readingStakes')}</Notice>}
        {!isPending && !data?.isComplete && <Notice tone="wait">{t('stake.indexDown')}</Notice>}
        {data?.isComplete && data.positions.length === 0 && (
          <p className="z-note">{t('stake.nothingStaked')}</p>
        )}
      </div>
    </Section>
  )
}

interface PositionProps {
  position: StakePosition
  runner: StakeRun
}

function Unstaked({ position, isReading, runner }: PositionProps & { isReading: boolean }) {
  const t = useStakeT()
  const { poolId, unstaked, canWithdraw } = position
  const amount = nearFigure(unstaked)
  if (unstaked < DUST) return null
  if (!canWithdraw)
    return (
      <Notice tone="wait">{t('stake.unstaked.locked', { amount, time: t('stake.unbondingTime') })}</Notice>
    )
  return (
    <>
      <Notice tone="good">{t('stake.unbonding.ready', { amount })}</Notice>
      <StakeButton
        quiet
        gas={POOL_GAS}
        id={`withdraw ${poolId}`}
        runner={runner}
        disabled={isReading}
        task={(signer) => withdrawFromPool(signer, poolId)}
        doneText={t('stake.done.withdrew', { amount, pool: poolDisplayName(poolId) })}
      >
        {t('stake.withdraw')}
      </StakeButton>
    </>
  )
}

function UnstakeEditor({
  position: { poolId, staked, unstaked },
  runner,
  onCancel,
}: PositionProps & { onCancel: () => void }) {
  const t = useStakeT()
  const common = useCommonT()
  const [text, setText] = useState('')
  const input: StakeInput = { text, symbol: 'NEAR', most: staked }
  const { raw, missing = null } = parseNearAmount(input)
  // Rewards keep coming in, so only "unstake_all" leaves nothing behind.
  const isAll = raw === staked
  const said = { amount: nearFigure(raw), pool: poolDisplayName(poolId), time: t('stake.unbondingTime') }
  const { blocked } = runner.action
  return (
    <>
      <StakeAmount input={input} onChange={setText} disabled={blocked} />
      {unstaked >= DUST && (
        <Notice tone="wait">{t('stake.waitsAnew', { ...said, amount: nearFigure(unstaked) })}</Notice>
      )}
      <StakeButton
        gas={POOL_GAS}
        id={`unstake ${poolId}`}
        runner={runner}
        missing={missing}
        task={(signer) => unstakeFromPool(signer, poolId, isAll ? 'all' : raw)}
        doneText={isAll ? t('stake.done.unstakingAll', said) : t('stake.done.unstakingSome', said)}
      >
        {t('stake.startUnstaking')}
      </StakeButton>
      <BigButton variant="plain" disabled={blocked} onClick={onCancel}>
        {common('act.cancel')}
      </BigButton>
    </>
  )
}
