import { BigButton } from '#app/ui/BigButton.tsx'
import { Question } from '#passwords/screens/parts/Question.tsx'

import { useItemsT } from './texts.ts'

/** Before typed text is dropped: a password that was generated there may be in use already. */
export function LeaveQuestion({ onStay, onLeave }: { onStay: () => void; onLeave: () => void }) {
  const t = useItemsT()
  return (
    <Question
      title={t('leave.title')}
      text={t('leave.text')}
      no={t('leave.stay')}
      onNo={onStay}
      yes={
        <BigButton variant="bad" onClick={onLeave}>
          {t('leave.do')}
        </BigButton>
      }
    />
  )
}
