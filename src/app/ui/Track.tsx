import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'

export interface TrackStep {
  name: string
  note?: ReactNode
  at: 'done' | 'now' | 'later'
}

/** A job of several steps: lit when done, turning while it runs, in dots before. */
export function Track({ steps }: { steps: readonly TrackStep[] }) {
  return (
    <ol className="z-track">
      {steps.map(({ name, note, at }) => (
        <li key={name} className={`is-${at}`} aria-current={at === 'now' ? 'step' : undefined}>
          <i>{at === 'done' && <Icon name="check" small />}</i>
          <div>
            <p className="z-name">{name}</p>
            {note && <p className="z-note">{note}</p>}
          </div>
        </li>
      ))}
    </ol>
  )
}
