import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

/** What a row begins with. Without anything it keeps the place. */
export function RowMark({
  icon,
  bare = false,
  mark,
}: {
  icon?: IconName | undefined
  bare?: boolean | undefined
  mark?: ReactNode
}) {
  if (!icon) return mark ?? <span />
  return (
    <span className={`z-mark ${bare ? 'z-mark--bare' : 'z-mark--icon'}`}>
      <Icon name={icon} />
    </span>
  )
}
