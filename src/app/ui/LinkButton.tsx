import type { ReactNode } from 'react'

/** A word in a sentence that does something: the way out of an error, the rest of a text. */
export function LinkButton({
  children,
  title,
  onClick,
}: {
  children: ReactNode
  title?: string
  onClick: () => void
}) {
  return (
    <button className="z-link" type="button" title={title} onClick={onClick}>
      {children}
    </button>
  )
}
