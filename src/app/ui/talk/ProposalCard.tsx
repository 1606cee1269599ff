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
      <Row icon={icon} name={inGroups(title)} note={note} wholeNote />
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

/** A long address breaks between groups of four, where people compare it. A copy stays clean. */
const inGroups = (sentence: string) =>
  sentence.split(/(\b[0-9A-Za-z]{26,}\b)/).map((part, at) =>
    at % 2 === 0 ? (
      part
    ) : (
      <span key={at} className="z-proposal__address" translate="no">
        {part.match(/^0x|.{1,4}/g)?.map((group, place) => (
          <span key={place} className={group === '0x' ? 'z-proposal__prefix' : undefined}>
            {group}
          </span>
        ))}
      </span>
    ),
  )
