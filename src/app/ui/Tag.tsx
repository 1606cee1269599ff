import type { ReactNode } from 'react'

/** One word beside a name: "Earning", "Test", "New". */
export function Tag({ children }: { children: ReactNode }) {
  return <span className="z-tag">{children}</span>
}
