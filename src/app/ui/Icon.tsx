import { icons, type IconName } from './icons.ts'

/** A drawing in the colour of the text around it. Screen readers skip it: the words beside it say the same. */
export function Icon({
  name,
  small = false,
  size,
  filled = false,
  className = '',
}: {
  name: IconName
  small?: boolean
  /** In pixels at the normal text size, where the two usual sizes don't fit. */
  size?: number
  filled?: boolean
  className?: string
}) {
  const [lines, solid] = icons[name] as readonly [string, string?]
  return (
    <svg
      className={`z-i ${small ? 'z-i--s' : ''} ${className}`}
      style={size === undefined ? undefined : { width: `${size / 16}rem`, height: `${size / 16}rem` }}
      viewBox="0 0 24 24"
      aria-hidden="true"
    >
      <path d={lines} fill={filled ? 'currentColor' : undefined} />
      {solid && <path d={solid} fill="currentColor" stroke="none" />}
    </svg>
  )
}
