import './positions.css'

import type { ReactNode } from 'react'

import { Row, type RowProps } from '#app/ui/Row.tsx'

/** A row in `Rows` that opens into its form. Folded, the form is gone, and what was typed with it. */
export function UnfoldRow({
  open,
  onToggle,
  children,
  ...row
}: Omit<RowProps, 'onClick' | 'expanded' | 'go' | 'chosen'> & {
  open: boolean
  onToggle: (open: boolean) => void
  children: ReactNode
}) {
  return (
    <div className="z-unfold">
      <Row {...row} expanded={open} onClick={() => onToggle(!open)} />
      {open && <div className="z-group">{children}</div>}
    </div>
  )
}
