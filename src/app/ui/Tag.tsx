import type { ReactNode } from 'react'

/** One word beside a name: "Earning", "Test", "New". `bad` is what went wrong, `wait` what isn't over yet. */
export function Tag({ children, tone }: { children: ReactNode; tone?: 'bad' | 'wait' | 'good' | undefined }) {
  return <span className={`z-tag ${tone ? `z-tag--${tone}` : ''}`}>{children}</span>
}
