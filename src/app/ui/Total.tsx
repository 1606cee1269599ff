import type { CSSProperties, Ref } from 'react'

/**
 * The one figure of a screen. It shrinks until it fits its line, and is never cut.
 * `figure` reaches the text itself, for counting up or turning into dots.
 */
export function Total({
  children,
  figure,
  stale = false,
}: {
  children: string
  figure?: Ref<HTMLSpanElement>
  /** The figure is old: it stays, on a dotted line. `LastKnown` says since when. */
  stale?: boolean
}) {
  return (
    <div
      className={`z-total ${stale ? 'z-stale' : ''}`}
      style={{ '--chars': Math.max(4, [...children].length) } as CSSProperties}
    >
      <span ref={figure} className="z-legible">
        {children}
      </span>
    </div>
  )
}
