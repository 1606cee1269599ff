import './kit/celebration.css'

import type { CSSProperties } from 'react'
import { createPortal } from 'react-dom'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

export interface CelebrationCard {
  readonly id: number
  readonly icon: IconName
  readonly title: string
  readonly sub?: string | undefined
}

/** A moment worth a spark, above the page and under any sheet. Keep it mounted: screen readers only announce what comes into it. */
export function Celebration({ card }: { card: CelebrationCard | undefined }) {
  return createPortal(
    <div className="z-celebration" role="status" aria-live="polite">
      {card && (
        <div key={card.id} className="z-celebration__scene">
          {SPARKS.map((style) => (
            <i key={style['--x']} style={style} />
          ))}
          <div className="z-celebration__card">
            <Icon name={card.icon} />
            <strong>{card.title}</strong>
            {card.sub && <span>{card.sub}</span>}
          </div>
        </div>
      )}
    </div>,
    document.body,
  )
}

/** The same sixteen every time, scattered by small primes. */
const SPARKS = Array.from(
  { length: 16 },
  (_, at) =>
    ({
      '--x': `${6 + ((at * 53) % 88)}%`,
      '--delay': `${(at % 8) * 70}ms`,
      '--drift': `${((at * 37) % 60) - 30}px`,
      '--size': `${5 + (at % 4) * 2}px`,
      '--rise': `${46 + ((at * 29) % 34)}vh`,
    }) as CSSProperties & { '--x': string },
)
