import { BigButton } from '#app/ui/BigButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { useWatchT } from '#orders/watches/texts.ts'

import type { Arming } from './useArming.ts'

/** `enabling` is said while pressing also turns alerts on. */
export function ArmButton({
  arming,
  text,
  enabling,
  onClick,
}: {
  arming: Arming
  text: string
  enabling: string
  onClick: () => void
}) {
  const t = useWatchT()
  const { busy, problem, isPushOn } = arming
  return (
    <>
      {problem && <Notice tone="bad">{problem}</Notice>}
      <BigButton busy={busy} onClick={onClick}>
        {busy ? t('limit.settingUp') : isPushOn ? text : enabling}
      </BigButton>
    </>
  )
}
