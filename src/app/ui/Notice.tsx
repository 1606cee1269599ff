import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

/** One calm remark with its drawing. `bad` is what went wrong or can cost money, `wait` what is not sure yet. */
export function Notice({
  children,
  icon,
  tone,
  id,
}: {
  children: ReactNode
  icon?: IconName
  tone?: 'bad' | 'wait' | 'good'
  id?: string | undefined
}) {
  return (
    <p
      id={id}
      className={`z-say ${tone ? `z-say--${tone}` : ''}`}
      role={tone === 'bad' ? 'alert' : undefined}
    >
      <Icon name={icon ?? (tone === 'bad' ? 'warn' : tone === 'wait' ? 'clock' : 'check')} />
      <span>{children}</span>
    </p>
  )
}
