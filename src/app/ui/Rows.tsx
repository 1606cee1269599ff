import type { ReactNode } from 'react'

/** The pane around `Row`s. `quiet` ones have none: they weigh less than what stands beside them. */
export function Rows({
  children,
  label,
  quiet = false,
}: {
  children: ReactNode
  label?: string
  quiet?: boolean
}) {
  return (
    <div
      className={quiet ? 'z-rows z-rows--quiet' : 'z-pane z-rows'}
      role={label ? 'group' : undefined}
      aria-label={label}
    >
      {children}
    </div>
  )
}
