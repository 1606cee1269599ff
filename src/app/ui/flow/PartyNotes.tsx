import type { ReactNode } from 'react'

import { WarningBox } from '#app/ui/WarningBox.tsx'

export interface PartyNote {
  readonly tone: 'info' | 'wait' | 'bad'
  readonly title?: string | undefined
  readonly text?: ReactNode
  readonly agree?: { text: ReactNode; checked: boolean; onChange: (checked: boolean) => void } | undefined
  /** Why the button rests: a tick is missing, or nobody could get the money. */
  readonly missing?: string | undefined
}

const TONES = ['bad', 'wait', 'info'] as const

/** Only the most urgent warning stands at the top, where nobody skips it. */
export function sortNotes(notes: readonly PartyNote[]): { first?: PartyNote; others: readonly PartyNote[] } {
  // A tick stays where it is once it is given.
  const rank = ({ agree, missing, tone }: PartyNote) => TONES.indexOf(tone) * 2 + (agree || missing ? 0 : 1)
  const [first, ...others] = notes.toSorted((one, other) => rank(one) - rank(other))
  return first && first.tone !== 'info' ? { first, others } : { others: notes }
}

export function PartyNotes({ notes }: { notes: readonly PartyNote[] }) {
  return notes.map(
    ({ tone, title, text, agree }, at) =>
      // One that only holds the button says why under it.
      (text || title) && (
        <WarningBox key={at} tone={tone} title={title} agree={agree}>
          {text}
        </WarningBox>
      ),
  )
}
