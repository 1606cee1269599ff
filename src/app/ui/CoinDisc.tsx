import type { CSSProperties } from 'react'

import type { CoinArt } from './coinArt.tsx'

/** A drawn coin. `label` is for places where no name stands beside it; `mono` leaves only the glyph, in the text's colour. */
export function CoinDisc({
  art: { ground, ink, glyph, scale = 1 },
  size,
  label,
  mono = false,
}: {
  art: CoinArt
  size?: number | undefined
  label?: string
  mono?: boolean
}) {
  const shift = 12 - 12 * scale
  return (
    <span className="z-mark z-coin" data-bare={mono || undefined} style={sizeStyle(size)}>
      <svg viewBox="0 0 24 24" {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}>
        {!mono && <rect width="24" height="24" fill={ground} />}
        <g
          style={mono ? undefined : { color: ink }}
          transform={mono ? undefined : `translate(${shift} ${shift}) scale(${scale})`}
        >
          {glyph}
        </g>
      </svg>
    </span>
  )
}

/** Without a size a coin is as large as the marks of the rows around it. */
export function sizeStyle(size: number | undefined): CSSProperties | undefined {
  return size === undefined ? undefined : ({ '--z-mark': `${size / 16}rem` } as CSSProperties)
}
