import { Children, type ReactNode } from 'react'

/** Each child is a column of a wide panel, three at most side by side. On a phone they stand one under the other. */
export function Columns({ children }: { children: ReactNode }) {
  return (
    <div className="z-cols">
      {Children.map(children, (child) => child && <div className="z-group">{child}</div>)}
    </div>
  )
}
