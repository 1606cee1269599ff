import { icons, type IconName } from './icons.ts'

/** A drawing in the colour of the text around it. Screen readers skip it: the words beside it say the same. */
export function Icon({
  name,
  small = false,
  className = '',
}: {
  name: IconName
  small?: boolean
  className?: string
}) {
  const [lines, solid] = icons[name] as readonly [string, string?]
  return (
    <svg className={`z-i ${small ? 'z-i--s' : ''} ${className}`} viewBox="0 0 24 24" aria-hidden="true">
      <path d={lines} />
      {solid && <path d={solid} fill="currentColor" stroke="none" />}
    </svg>
  )
}
