import type { ReactNode } from 'react'

import { Moon, type MoonPhase } from './Moon.tsx'
import { Title } from './Title.tsx'

/** How a payment or any other work ended: the phase of the moon says how sure we are, the title says what is true. */
export function Outcome({ phase, title, text }: { phase: MoonPhase; title: string; text?: ReactNode }) {
  return (
    <div className="z-outcome" role="status">
      <Moon phase={phase} />
      <Title text={text}>{title}</Title>
    </div>
  )
}
