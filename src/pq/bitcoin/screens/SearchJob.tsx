import { useSetting } from '#app/ui/useSetting.ts'
import { LongJob } from '#app/ui/LongJob.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import type { PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'
import type { GrindProgress } from '#pq/bitcoin/search/GrindProgress.ts'
import { pickEstimateBackend } from '#pq/bitcoin/search/measurePqbtcDevice.ts'
import { isThrottled, tryRateText } from '#pq/bitcoin/search/searchTexts.ts'
import { isLongSearchLevel } from '#pq/bitcoin/spend/vaultLevels.ts'

import { LongSearchWarning } from './LongSearchWarning.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { usePqbtcT } from './texts.ts'
import type { Vault } from './useVault.ts'
import type { SearchPhase } from './useVaultSpend.ts'
import { durationText, estimateWords } from './vaultWords.ts'

/** The first seconds say little about the speed. */
const SETTLED_SECONDS = 10

export function SearchJob({
  vault,
  plan,
  phase,
  onStop,
}: {
  vault: Vault
  plan: PqbtcPlan
  phase: SearchPhase
  onStop: () => void
}) {
  const t = usePqbtcT()
  if (phase.at === 'sign')
    return <LongJob title={t('run.signing')} text={t('run.checking')} cancel={t('run.cancel')} />
  const { progress } = phase
  const figures = progress && {
    tries: formatAmount(progress.tries),
    average: formatAmount(Math.round(plan.expectedTries)),
  }
  return (
    <LongJob
      title={t('run.title')}
      text={progress ? t('run.text', estimateWords(progress.remaining)) : t('run.starting')}
      progress={figures && t('run.tries', figures)}
      facts={
        progress === undefined
          ? {}
          : {
              [t('run.elapsed')]: durationText(progress.elapsed),
              [t('run.rate')]: t('run.rateValue', { rate: tryRateText(progress.rate) }),
              [t('run.backend')]: t(`review.backend.${progress.backend}`, { label: progress.label }),
              [t('run.restarts')]:
                progress.restarts > 0 && t('run.restartsValue', { count: progress.restarts }),
            }
      }
      cancel={t('run.cancel')}
      onCancel={onStop}
      note={t('run.cancelSafe')}
    >
      {progress && <Slowness vault={vault} plan={plan} progress={progress} />}
      {isLongSearchLevel(plan.level) && <LongSearchWarning agree={undefined} />}
    </LongJob>
  )
}

/** What holds the search up, or will. */
function Slowness({ vault, plan, progress }: { vault: Vault; plan: PqbtcPlan; progress: GrindProgress }) {
  const t = usePqbtcT()
  const [autoLockMinutes] = useSetting('autoLockMinutes')
  const expected =
    vault.device && pickEstimateBackend(vault.device, plan.expectedTries, progress.backend === 'cpu').rate
  const isSlow = progress.elapsed > SETTLED_SECONDS && isThrottled(progress.rate, expected ?? 0)
  const mayOutlastLock = progress.remaining.high > 60 * autoLockMinutes
  return (
    <>
      {progress.hidden ? (
        <Notice tone="bad">{t('run.hidden')}</Notice>
      ) : (
        isSlow && <Notice tone="bad">{t('run.throttled')}</Notice>
      )}
      {mayOutlastLock && (
        <Notice icon="lock">{t('run.autoLock', { time: durationText(60 * autoLockMinutes) })}</Notice>
      )}
    </>
  )
}
