import type { ReactNode } from 'react'

/** The one title of a screen: the question or the result, with at most two sentences under it. */
export function Title({ children, text }: { children: ReactNode; text?: ReactNode }) {
  return (
    <header className="z-say-title">
      <h1 className="z-title">{children}</h1>
      {text && <p className="z-text">{text}</p>}
    </header>
  )
}
