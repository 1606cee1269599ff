import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { usePartsT } from './partTexts.ts'

export interface TrackStep {
  name: string
  note?: ReactNode
  at: 'done' | 'now' | 'later' | 'failed' | 'skipped' | 'unsure'
}

const ICONS: Partial<Record<TrackStep['at'], IconName>> = { done: 'check', failed: 'failed', skipped: 'skip' }

/** A job of several steps: lit when done, turning while it runs, in dots before, half lit when it may have landed. */
export function Track({ steps }: { steps: readonly TrackStep[] }) {
  const t = usePartsT()
  return (
    <ol className="z-track">
      {steps.map(({ name, note, at }, index) => (
        <li key={index} className={`is-${at}`} aria-current={at === 'now' ? 'step' : undefined}>
          <i role="img" aria-label={t(`step.${at}`)}>
            {ICONS[at] && <Icon name={ICONS[at]} small />}
          </i>
          <div>
            <p className="z-name">{name}</p>
            {note && <p className="z-note">{note}</p>}
          </div>
        </li>
      ))}
    </ol>
  )
}
