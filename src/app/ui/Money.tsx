import type { ReactNode } from 'react'

/** Any sum in a text: its digits line up and it never breaks. Colour only beside a sign or a word. */
export function Money({
  children,
  tone,
}: {
  children: ReactNode
  tone?: 'good' | 'bad' | 'wait' | undefined
}) {
  return <span className={`z-money ${tone ? `z-${tone}` : ''}`}>{children}</span>
}
