import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import type { Action } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'

/** One thing that is written on chain. The sheet stays until that is done, and says what went wrong. */
export function WriteSheet({
  title,
  label = title,
  note,
  action,
  button,
  doing,
  about = [],
  missing = false,
  onConfirm,
  onClose,
  children,
}: {
  title: string
  label?: string
  note?: string
  action: Pick<Action<unknown>, 'busy' | 'blocked' | 'problem'>
  /** Names what happens; `doing` while it does. */
  button: string
  doing: string
  /** What the person has to have read: after a change the button waits a moment. */
  about?: readonly unknown[]
  /** Something is still to be filled in or known. */
  missing?: boolean
  onConfirm: () => void
  onClose: () => void
  children: ReactNode
}) {
  const common = useCommonT()
  const { busy, blocked, problem } = action
  const close = useBusyClose(onClose, busy)
  return (
    <BottomSheet title={title} note={note} label={label} onClose={close}>
      {children}
      {problem && <Notice tone={blocked ? 'wait' : 'bad'}>{problem}</Notice>}
      <ConfirmButton about={about} busy={busy} disabled={!busy && (blocked || missing)} onClick={onConfirm}>
        {busy ? doing : button}
      </ConfirmButton>
      <BigButton variant="plain" disabled={busy} onClick={close}>
        {common('act.cancel')}
      </BigButton>
    </BottomSheet>
  )
}
