import './orders.css'

import { Children, type ReactElement, type ReactNode, useMemo } from 'react'

import { useHeldOrder } from '#app/ui/useHeldOrder.ts'

const keyOf = ({ key }: ReactElement) => String(key)

/**
 * Around rows or cards whose buttons act at one press. One that is gone keeps its place, without its buttons, until the
 * pointer is elsewhere: a second press would meet the next one's button.
 */
export function HeldRows({
  children,
  none,
  className,
}: {
  children: ReactNode
  /** In place of the box while it is empty. */
  none?: ReactNode
  className: string
}) {
  const rows = useMemo(() => Children.toArray(children) as ReactElement[], [children])
  const { shown, holders } = useHeldOrder(rows, keyOf, '', { forPress: true })
  if (shown.length === 0) return none
  return (
    <div className={className} {...holders}>
      {shown.map((row) => {
        const isGone = !rows.includes(row)
        // The same element before and after: a pointer on one that is taken away would never be seen to leave.
        return (
          <div key={row.key} className={isGone ? 'z-gone' : undefined} inert={isGone}>
            {row}
          </div>
        )
      })}
    </div>
  )
}
