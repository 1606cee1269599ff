import type { ReactNode } from 'react'

import { Chevron } from './Chevron.tsx'
import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { addRipple } from './ripple.ts'

const LOOKS = {
  primary: 'btn-primary z-btn--primary',
  ghost: 'btn-ghost',
  plain: 'btn-plain z-btn--plain',
  bad: 'btn-bad z-btn--bad',
}

export type ButtonLook = keyof typeof LOOKS

export interface PressProps {
  children: ReactNode
  onClick?: (() => void) | undefined
  disabled?: boolean
  /** Why it can't be pressed yet: it rests, and says so under itself. Nothing is missing at `null`; the line keeps its room. */
  missing?: ReactNode
  /** Something runs: the label stays, a line of light moves along the foot, further presses do nothing. */
  busy?: boolean
  icon?: IconName
  /** The button shows and hides something under it, which is there now or not. */
  expanded?: boolean
  /** On hover: what one word can't say. */
  title?: string
  className?: string
  type?: 'button' | 'submit'
}

/** What `Button` and `BigButton` share. Screens use those two. */
export function PressButton({
  children,
  onClick,
  disabled = false,
  missing,
  busy = false,
  icon,
  expanded,
  title,
  className = '',
  type = 'button',
  look,
  paused = false,
}: PressProps & {
  look: ButtonLook
  /** Takes no press, and looks as ever. */
  paused?: boolean
}) {
  const deaf = busy || paused
  const button = (
    <button
      className={`btn z-btn ${LOOKS[look]} ${className}`}
      type={deaf ? 'button' : type}
      title={title}
      disabled={disabled || (Boolean(missing) && !busy)}
      // Not `disabled`: the button would lose the focus of a keyboard in the middle of the work.
      aria-disabled={deaf || undefined}
      aria-busy={busy || undefined}
      aria-expanded={expanded}
      onPointerDown={addRipple}
      onClick={deaf ? undefined : onClick}
    >
      {icon && <Icon name={icon} />}
      {children}
      {expanded !== undefined && <Chevron open={expanded} />}
    </button>
  )
  if (missing === undefined) return button
  return (
    <>
      {button}
      <p className="z-note z-center">{(!busy && missing) || '\u00a0'}</p>
    </>
  )
}
