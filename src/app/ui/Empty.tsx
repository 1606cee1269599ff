import type { ReactNode } from 'react'

import { Moon } from './Moon.tsx'

/** A screen with nothing in it yet: the new moon, one sentence, one button. An empty section is left out instead. */
export function Empty({ title, text, children }: { title: string; text?: ReactNode; children?: ReactNode }) {
  return (
    <section className="z-pane z-empty">
      <Moon phase="new" />
      <div>
        <h2 className="z-title">{title}</h2>
        {text && <p className="z-text">{text}</p>}
      </div>
      {children}
    </section>
  )
}
