import './posts.css'

import type { ReactNode } from 'react'

import { Icon } from '#app/ui/Icon.tsx'
import type { IconName } from '#app/ui/icons.ts'

/** One of the actions under a post; without `onPress` a figure that only informs. */
export function PostAction({
  icon,
  children,
  label,
  title,
  onPress,
  href,
  pressed,
  expanded,
  disabled,
  end = false,
}: {
  icon?: IconName
  children?: ReactNode
  /** For screen readers, before a bare figure: "Likes". */
  label?: string
  title?: string
  onPress?: (() => void) | undefined
  /** Leads to a page of somebody else. */
  href?: string
  pressed?: boolean
  expanded?: boolean
  disabled?: boolean
  /** At the right end: where the post lives. */
  end?: boolean
}) {
  const look = { className: `z-act ${end ? 'z-act--end' : ''}`, title: title ?? label }
  const inside = (
    <>
      {icon && <Icon name={icon} filled={pressed === true} />}
      {label && <span className="z-unseen">{label} </span>}
      {children}
    </>
  )
  if (href) {
    return (
      <a {...look} href={href} target="_blank" rel="noopener noreferrer nofollow">
        {inside}
      </a>
    )
  }
  if (!onPress) return <span {...look}>{inside}</span>
  return (
    <button
      {...look}
      type="button"
      aria-pressed={pressed}
      aria-expanded={expanded}
      disabled={disabled}
      onClick={onPress}
    >
      {inside}
    </button>
  )
}
