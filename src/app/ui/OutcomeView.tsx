/*
 * Shows how something ended as a moon with a title and text, and animates the moon when the phase
 * is `full`.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'

import { withoutSentence } from '#app/i18n/withoutSentence.ts'

import { Moon, type MoonPhase } from './Moon.tsx'
import { animatePopIn, animateStrokeDraw } from './motion/animateIn.ts'
import { Title } from './Title.tsx'

export function OutcomeView({
  phase,
  title,
  text,
  high = false,
}: {
  phase: MoonPhase
  title: string
  text?: ReactNode
  /** Above steps or figures: the moon is smaller and stands high. */
  high?: boolean
}) {
  const outcome = useRef<HTMLDivElement>(null)
  // Runs before the browser paints, so the full moon isn't seen at rest first. It depends on
  // `phase` alone: a new title or text doesn't play the animation again.
  useLayoutEffect(() => {
    const moon = phase === 'full' ? outcome.current?.querySelector('svg') : undefined
    if (!moon) return
    void animatePopIn(moon)
    void animateStrokeDraw(moon.querySelector('path'), { duration: 0.45, delay: 0.18 })
  }, [phase])
  return (
    <div ref={outcome} className={`z-outcome ${high ? 'z-outcome--high' : ''}`} role="status">
      <Moon phase={phase} />
      <Title text={typeof text === 'string' ? withoutSentence(text, title) : text}>{title}</Title>
    </div>
  )
}
