import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { Facts } from '#app/ui/Facts.tsx'
import type { NearValidator } from '#chains/near/getNearValidators.ts'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import { above, MILLI_NEAR } from '#near/core/yocto.ts'
import { nearFigure } from '#near/figures.ts'
import { NoBalances } from '#near/NoBalances.tsx'

import { poolDisplayName, validatorUptime } from './stakingPools.ts'
import { parseNearAmount, StakeAmount, type StakeInput } from './StakeAmount.tsx'
import { StakeButton } from './StakeButton.tsx'
import type { StakeTabProps } from './tabProps.ts'
import { useStakeT } from './texts.ts'
import { POOL_GAS, readPoolInfo, stakeWithValidator } from './validatorStaking.ts'

const RESERVE = 150n * MILLI_NEAR

interface ChosenPoolProps extends StakeTabProps {
  poolId: string
  validator: NearValidator | undefined
}

export function ChosenPool({ account, freeYocto, initial, runner, poolId, validator }: ChosenPoolProps) {
  const t = useStakeT()
  const [text, setText] = useState(initial.side === 'unstake' ? '' : normalizeAmountText(initial.amount))
  const { data: info, isPending } = useQuery({
    queryKey: ['near-pool-info', poolId],
    queryFn: () => readPoolInfo(poolId),
    staleTime: 300_000,
  })
  const input: StakeInput = {
    text,
    symbol: 'NEAR',
    most: freeYocto && above(freeYocto, RESERVE),
    held: freeYocto,
  }
  const { raw, missing = null } = parseNearAmount(input)
  const pool = poolDisplayName(poolId)
  const uptime = validator && validatorUptime(validator)
  const fee = info?.feePct
  const poolFault = isPending
    ? t('near.checkingValidator')
    : !info
      ? t('stake.poolUnreadable')
      : !info.whitelisted
        ? t('stake.notWhitelisted')
        : info.paused
          ? t('stake.paused')
          : undefined
  return (
    <>
      <Facts
        pane
        facts={{
          [t('stake.validator')]: poolId,
          [t('stake.uptime')]: uptime !== undefined && `${uptime.toFixed(1)}%`,
          [t('stake.commission')]: fee === undefined ? '—' : `${fee.toFixed(Number.isInteger(fee) ? 0 : 2)}%`,
        }}
      />
      <StakeAmount input={input} onChange={setText} maxPlaces={4} disabled={runner.action.blocked} />
      <p className="z-note">{t('stake.note.validator', { time: t('stake.unbondingTime') })}</p>
      <StakeButton
        gas={POOL_GAS}
        id="stake"
        runner={runner}
        disabled={raw === 0n}
        missing={poolFault ?? (freeYocto === undefined ? null : missing)}
        task={(signer) => stakeWithValidator(signer, poolId, raw)}
        doneText={t('stake.done.stakedWith', { amount: nearFigure(raw), pool })}
      >
        {t('stake.stakeWith', { pool })}
      </StakeButton>
      {freeYocto === undefined && <NoBalances account={account} />}
    </>
  )
}
