import type { WaitHours } from '#defi/staking/core/exits.ts'

import { exitT as t } from './texts.ts'

const hoursText = (hours: number) => (hours < 1 ? '<1h' : `${Math.round(hours)}h`)

/** When a request made at `start` should be claimable. Times are Unix seconds; `start` is 0 when unknown. */
export function exitEta(start: number, [low, high]: WaitHours, now: number): string {
  if (start <= 0)
    return low === high
      ? t('exit.eta.after', { hours: low })
      : t('exit.eta.afterRequest', { lo: low, hi: high })
  const elapsed = (now - start) / 3600
  const [lowLeft, highLeft] = [low - elapsed, high - elapsed]
  if (highLeft <= 0) return t('exit.eta.overdue')
  if (lowLeft <= 0) return t('exit.eta.anyTime', { hours: Math.ceil(highLeft) })
  if (low === high) return t('exit.eta.in', { time: hoursText(lowLeft) })
  return t('exit.eta.inRange', { lo: hoursText(lowLeft), hi: hoursText(highLeft) })
}
