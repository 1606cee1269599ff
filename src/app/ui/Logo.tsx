/*
 * Draws a round, decorative mark: two interlocking shapes cut to a disc, in colours that CSS
 * variables can replace.
 */
import { useId } from 'react'

export function Logo({ size = 88 }: { size?: number }) {
  // Unique to each instance, so that several logos on one page don't clip by each other's disc.
  const disc = useId()
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" aria-hidden="true">
      <clipPath id={disc}>
        <circle cx="12" cy="12" r="11.5" />
      </clipPath>
      <g clipPath={`url(#${disc})`}>
        <path fill="var(--z-logo-a, #fff8ec)" d="M-2-2h28v17.7H9.6l8.1-8.1v-.5H-2z" />
        <path fill="var(--z-logo-b, var(--color-zelvar-accent))" d="M26 26H-2V8.3h16.4l-8.1 8.1v.5H26z" />
      </g>
    </svg>
  )
}
