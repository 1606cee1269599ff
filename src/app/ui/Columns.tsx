import { Children, type ReactNode } from 'react'

/** Each child is a column of a panel: two side by side, three in a wide one. On a phone they stand one under the other. */
export function Columns({ children }: { children: ReactNode }) {
  return (
    <div className="z-cols">
      {Children.map(children, (child) => child && <div className="z-group">{child}</div>)}
    </div>
  )
}
