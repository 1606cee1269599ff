import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { formatUnitsText } from '#defi/core/unitsText.ts'
import {
  APRMON_WAIT_HOURS,
  aprmonRequestStatus,
  GMON_WAIT_HOURS,
  gmonRequestStatus,
  SHMON_WAIT_HOURS,
  shmonRequestStatus,
} from '#defi/staking/core/exits.ts'

import { ExitButton } from './ExitButton.tsx'
import { claimAprmon, claimGmon, completeShmonUnstake } from './exitCalls.ts'
import { exitEta } from './exitEta.ts'
import { monText } from './monText.ts'
import { exitT, useExitT } from './texts.ts'
import type { ExitRun } from './useExitRun.ts'
import type { ExitState } from './useExitState.ts'

export function ExitQueue({ state, runner }: { state: ExitState; runner: ExitRun }) {
  const t = useExitT()
  const { shmon, aprmon = [], gmon } = state
  const lines = queueLines(state)
  if (lines.length === 0) return null
  const ids = aprmon.filter((one) => aprmonRequestStatus(one) === 'claimable').map(({ id }) => id)
  return (
    <Section title={t('exit.inQueue')}>
      <div className="z-group">
        <Rows>
          {lines.map(({ name, isReady, wait }) => (
            <Row
              key={name}
              name={name}
              note={isReady ? undefined : wait}
              wholeNote
              value={<Tag tone={isReady ? 'good' : 'wait'}>{t(isReady ? 'exit.ready' : 'exit.pending')}</Tag>}
            />
          ))}
        </Rows>
        {shmon?.canComplete && (
          <ExitButton id="shMON" runner={runner} task={completeShmonUnstake}>
            {t('exit.claimMon', { symbol: 'shMON' })}
          </ExitButton>
        )}
        {ids.length > 0 && (
          <ExitButton id="aprMON" runner={runner} task={(exiter) => claimAprmon(exiter, ids)}>
            {t(ids.length > 1 ? 'exit.claimApr.other' : 'exit.claimApr.one', { count: ids.length })}
          </ExitButton>
        )}
        {gmon && gmonRequestStatus(gmon) === 'claimable' && (
          <>
            <ExitButton
              id="gMON"
              runner={runner}
              task={(exiter) => claimGmon(exiter, gmon.claimableShares, 'MON')}
            >
              {t('exit.claimMon', { symbol: 'gMON' })}
            </ExitButton>
            <ExitButton
              id="WMON"
              runner={runner}
              task={(exiter) => claimGmon(exiter, gmon.claimableShares, 'WMON')}
            >
              {t('exit.asWmon')}
            </ExitButton>
          </>
        )}
      </div>
    </Section>
  )
}

function queueLines({ shmon, aprmon = [], gmon, readAt }: ExitState) {
  const [min, max] = SHMON_WAIT_HOURS
  const lines = [
    shmon && {
      name: `shMON · ${monText(shmon.amountMon)}`,
      status: shmonRequestStatus(shmon),
      wait: exitT('exit.shmonWaitNote', { min, max, epoch: shmon.completionEpoch }),
    },
    ...aprmon.map((one) => ({
      name: `aprMON #${one.id} · ${monText(one.assets)}`,
      status: aprmonRequestStatus(one),
      wait: exitT('exit.aprClaimable', {
        eta: exitEta(one.timestamp, APRMON_WAIT_HOURS, readAt),
        epoch: one.unlockEpoch,
      }),
    })),
    gmon && {
      name: `gMON #${gmon.requestId} · ${formatUnitsText(gmon.pendingShares + gmon.claimableShares)} gMON`,
      status: gmonRequestStatus(gmon),
      wait: exitEta(gmon.requestedAt, GMON_WAIT_HOURS, readAt),
    },
  ]
  return lines.flatMap((line) =>
    line?.status === 'pending' || line?.status === 'claimable'
      ? { ...line, isReady: line.status === 'claimable' }
      : [],
  )
}
