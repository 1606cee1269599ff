import { useId } from 'react'

import { dotGrid } from './moonDots.ts'

/** How sure we are: full is done, crescent partly done, half may have landed, new is surely not; busy is at work. */
export type MoonPhase = 'full' | 'crescent' | 'half' | 'new' | 'busy'

/** The sign above an outcome or an empty screen. The title under it says the same in words. */
export function Moon({ phase }: { phase: MoonPhase }) {
  const lit = useId()
  return (
    <svg
      className={`z-moon z-moon--${phase}`}
      width={128}
      height={128}
      viewBox="0 0 128 128"
      aria-hidden="true"
    >
      {phase === 'busy' ? (
        <path strokeWidth="3.6" d={dotGrid(61, 7, () => true)} />
      ) : phase === 'new' ? (
        <>
          <circle cx="64" cy="64" r="61" strokeWidth="2" />
          <path strokeWidth="1.4" d={dotGrid(60, 8, () => true)} />
        </>
      ) : (
        <>
          <linearGradient id={lit} x1=".74" y1=".1" x2=".25" y2=".95">
            <stop stopColor="var(--z-moonlight)" />
            <stop offset=".5" stopColor="var(--z-light)" />
            <stop offset="1" stopColor="var(--color-zelvar-accent)" />
          </linearGradient>
          {phase === 'full' ? (
            <>
              <circle cx="64" cy="64" r="62" fill={`url(#${lit})`} stroke="none" />
              <path
                d="m43 66 14 13.5 28.5-30"
                stroke="var(--z-ground)"
                strokeWidth="8"
                strokeLinejoin="round"
              />
            </>
          ) : phase === 'crescent' ? (
            <>
              <circle cx="64" cy="64" r="61" stroke="var(--color-zelvar-dim)" strokeWidth="2" />
              <path
                d="M64 2a62 62 0 0 1 0 124A28 62 0 0 0 64 2z"
                fill={`url(#${lit})`}
                stroke="none"
                transform="rotate(-24 64 64)"
              />
            </>
          ) : (
            <>
              <path d="M64 2a62 62 0 0 1 0 124z" fill={`url(#${lit})`} stroke="none" />
              <path strokeWidth="2.2" d={dotGrid(61, 6, (x) => x < -4)} />
            </>
          )}
        </>
      )}
    </svg>
  )
}
