import { type CSSProperties, memo } from 'react'

import type { SkinFx } from '#app/settings/core/skins.ts'

const GLOWING: readonly SkinFx[] = ['fireflies', 'motes', 'stars']

/** Sixteen small things that drift behind the app. They are always the same sixteen, so nothing jumps when React draws. */
export const SkinParticles = memo(function SkinParticles({ fx }: { fx: SkinFx }) {
  if (fx === 'none') return null
  return (
    <div className={`z-fx z-fx--${fx}`} aria-hidden="true">
      {PARTICLES.map(({ across, down, late, slow, size }) => (
        <i
          key={across}
          style={
            {
              left: across,
              // Glowing particles appear anywhere; falling and rising ones start outside the page.
              ...(GLOWING.includes(fx) && { top: down }),
              animationDelay: late,
              '--slow': slow,
              '--size': size,
            } as CSSProperties
          }
        />
      ))}
    </div>
  )
})

// Steps of these two numbers spread evenly over a square without looking like a grid.
const PARTICLES = Array.from({ length: 16 }, (_, i) => {
  const [a, b] = [(0.618034 * i) % 1, (0.754877 * i) % 1]
  return {
    across: `${(a * 100).toFixed(1)}%`,
    down: `${(b * 100).toFixed(1)}%`,
    // Begun in the past, so the air is already full when it first shows.
    late: `${(-14 * b).toFixed(2)}s`,
    slow: (1 + 0.8 * a).toFixed(2),
    size: (0.6 + 0.9 * b).toFixed(2),
  }
})
