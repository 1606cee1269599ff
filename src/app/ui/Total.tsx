import type { CSSProperties, Ref } from 'react'

/**
 * The one figure of a screen. It shrinks until it fits its line, and is never cut.
 * `figure` reaches the text itself, for counting up or turning into dots.
 */
export function Total({ children, figure }: { children: string; figure?: Ref<HTMLSpanElement> }) {
  return (
    <div className="z-total" style={{ '--chars': Math.max(4, [...children].length) } as CSSProperties}>
      <span ref={figure} className="z-legible">
        {children}
      </span>
    </div>
  )
}
