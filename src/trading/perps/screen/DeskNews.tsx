import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { formatClock } from '#lib/format/time.ts'
import { ActionLines } from '#trading/parts/ActionLines.tsx'
import { usePerpsT } from '#trading/perps/texts.ts'

import type { Desk } from './useDesk.ts'

export function DeskNews({ desk, busy }: { desk: Desk; busy: boolean }) {
  const t = usePerpsT()
  const { action, warnings, unanswered, dismiss } = desk
  return (
    <>
      {unanswered && !busy && (
        <WarningBox title={t('unanswered.title')}>
          <div className="z-perps__offer">
            <p>
              {t(`unanswered.${unanswered.kind}`, {
                what: unanswered.what,
                time: formatClock(unanswered.atMs),
              })}
            </p>
            <Button intent="ghost" onClick={() => dismiss(unanswered.id)}>
              {t('unanswered.seen')}
            </Button>
          </div>
        </WarningBox>
      )}
      {warnings.map((warning) => (
        <Notice key={warning} tone="bad">
          {warning}
        </Notice>
      ))}
      <ActionLines action={warnings.length > 0 ? { ...action, said: undefined } : action} />
    </>
  )
}
