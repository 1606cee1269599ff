import type { ReactNode } from 'react'

/**
 * The pane around `Row`s. `quiet` ones have none: they weigh less than what stands beside them. On a desktop `paired` ones
 * stand in two columns.
 */
export function Rows({
  children,
  label,
  quiet = false,
  paired = false,
}: {
  children: ReactNode
  label?: string
  quiet?: boolean
  paired?: boolean
}) {
  return (
    <div
      className={`z-rows ${quiet ? 'z-rows--quiet' : 'z-pane'} ${paired ? 'z-rows--paired' : ''}`}
      role={label ? 'group' : undefined}
      aria-label={label}
    >
      {children}
    </div>
  )
}
