import type { ReactNode } from 'react'

/** The one title of a screen: the question or the result, with at most two sentences under it. */
export function Title({ children, text }: { children: ReactNode; text?: ReactNode }) {
  return (
    <header className="z-say-title">
      <h1 className="z-title">{typeof children === 'string' ? keepTogether(children) : children}</h1>
      {text && <p className="z-text">{text}</p>}
    </header>
  )
}

/** A line never ends between a sum and its coin, nor inside a short address or the Chinese “has arrived”. */
const keepTogether = (text: string) =>
  text
    .replace(/(\d) (?=[a-z]?\p{Lu})/gu, '$1\u00a0')
    .replace(/(\w…(?=\w)|已(?=\p{Script=Han}))/gu, '$1\u2060')
