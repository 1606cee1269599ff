import { useMemo, type CSSProperties } from 'react'

import { sphereDots } from './moonDots.ts'

/**
 * The screen places it with `className`; with `behind` it fades before it reaches the words and leaves when a skin
 * brings its own sky.
 */
export function Halo({
  size,
  behind = false,
  className = '',
}: {
  size: number
  behind?: boolean
  className?: string
}) {
  const dots = useMemo(() => sphereDots(), [])
  return (
    <svg
      className={`z-moon z-halo ${behind ? 'z-moon--behind' : ''} ${className}`}
      width={size}
      height={size}
      viewBox="0 0 200 200"
      aria-hidden="true"
    >
      <g className="z-dots">
        {dots.map(({ width, warmth, path }) => (
          <path
            key={width}
            d={path}
            strokeWidth={width}
            style={{ '--b': `${Math.round(warmth * 100)}%` } as CSSProperties}
          />
        ))}
      </g>
    </svg>
  )
}
