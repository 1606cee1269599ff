/*
 * A button that has the controller try the recovery again, and that says so while the attempt
 * runs.
 */
import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { useTask } from './useTask.ts'

/** Its outcome shows in `recoveryLive` and `recoveryError`. */
export function RetryRecovery() {
  const { controller } = useKovra()
  const t = useKovraT()
  const common = useCommonT()
  // `error` is not taken from the task, because the controller's state carries the result to the
  // screens.
  const { busy, run } = useTask()
  return (
    <Button intent="ghost" busy={busy} onClick={() => run(() => controller.retryRecovery())}>
      {busy ? t('trying') : common('act.tryAgain')}
    </Button>
  )
}
