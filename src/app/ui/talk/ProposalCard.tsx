import './talk.css'

import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import type { IconName } from '#app/ui/icons.ts'
import { Row } from '#app/ui/Row.tsx'

/** What the agent proposes: one sentence and one button, which ignores a press that was already on its way. */
export function ProposalCard({
  icon,
  title,
  note,
  button,
  onPress,
  newest = false,
  unattended = false,
  spent = false,
}: {
  icon: IconName
  title: string
  note?: string | undefined
  button: string
  onPress: () => void
  /** Only the newest proposal has a filled button. */
  newest?: boolean
  /** It runs without a review: amber, and never filled. */
  unattended?: boolean
  spent?: boolean
}) {
  return (
    <div
      className="z-pane z-proposal"
      role="group"
      aria-label={title}
      data-tone={unattended ? 'wait' : undefined}
    >
      <Row icon={icon} name={title} note={note} wholeNote />
      <ConfirmButton
        about={[title, unattended]}
        variant={newest && !unattended ? 'primary' : 'ghost'}
        disabled={spent}
        onClick={onPress}
      >
        {button}
      </ConfirmButton>
    </div>
  )
}
