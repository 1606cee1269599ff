import type { ReactNode } from 'react'

export function More({
  title,
  children,
  open,
  onToggle,
}: {
  title: string
  children: ReactNode
  /** With `onToggle`, where the screen decides too whether it is open. */
  open?: boolean
  onToggle?: (open: boolean) => void
}) {
  return (
    <details
      className="z-more"
      open={open}
      onToggle={onToggle && (({ currentTarget }) => onToggle(currentTarget.open))}
    >
      <summary>{title}</summary>
      {children}
    </details>
  )
}
