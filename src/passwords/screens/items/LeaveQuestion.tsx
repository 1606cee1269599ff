import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Question } from '#passwords/screens/parts/Question.tsx'

import { useItemsT } from './texts.ts'

/** Before typed text is dropped: a password that was generated there may be in use already. */
export function LeaveQuestion({
  onStay,
  onLook,
  onKeep,
  onLeave,
}: {
  onStay: () => void
  /** Leaves the item open, and shows the others. */
  onLook?: (() => void) | undefined
  /** Closes Kovra, which offers the item again at the next unlock: somebody without a network can't save it now. */
  onKeep?: (() => void) | undefined
  onLeave: () => void
}) {
  const t = useItemsT()
  return (
    <Question
      title={t('leave.title')}
      text={t('leave.text')}
      no={t('leave.stay')}
      onNo={onStay}
      yes={
        <ConfirmButton about={[]} variant="bad" onClick={onLeave}>
          {t('leave.do')}
        </ConfirmButton>
      }
    >
      {onKeep && (
        <BigButton variant="ghost" onClick={onKeep}>
          {t('leave.keep')}
        </BigButton>
      )}
      {onLook && (
        <BigButton variant="ghost" onClick={onLook}>
          {t('leave.look')}
        </BigButton>
      )}
    </Question>
  )
}
