import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { addRipple } from './ripple.ts'

export interface PressProps {
  children: ReactNode
  onClick?: (() => void) | undefined
  disabled?: boolean
  /** Something runs: the label stays, a line of light moves along the foot, further presses do nothing. */
  busy?: boolean
  icon?: IconName
  className?: string
  type?: 'button' | 'submit'
}

/** What `Button` and `BigButton` share. Screens use those two. */
export function PressButton({
  children,
  onClick,
  disabled = false,
  busy = false,
  icon,
  className = '',
  type = 'button',
}: PressProps) {
  return (
    <button
      className={`btn z-btn ${className}`}
      type={busy ? 'button' : type}
      disabled={disabled}
      // Not `disabled`: the button would lose the focus of a keyboard in the middle of the work.
      aria-disabled={busy || undefined}
      aria-busy={busy || undefined}
      onPointerDown={addRipple}
      onClick={busy ? undefined : onClick}
    >
      {icon && <Icon name={icon} />}
      {children}
    </button>
  )
}
