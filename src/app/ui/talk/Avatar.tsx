import './people.css'

import { Face } from '#app/ui/Face.tsx'
import { OutsideImage } from '#app/ui/OutsideImage.tsx'

import { avatarColors } from './avatarColors.ts'
import { avatarDots } from './avatarDots.ts'

/**
 * The disc that stands for an address; it never proves one. Somebody of another network has the initials of their `name`.
 * A picture, once it has loaded, covers it.
 */
export function Avatar({
  address,
  name,
  size = 36,
  pictureUrl,
}: {
  address: string
  name?: string
  size?: number
  pictureUrl?: string | undefined
}) {
  if (name !== undefined) {
    return (
      <span className="z-avatar" aria-hidden="true" style={{ width: size, height: size }}>
        <Face name={name} seed={address} size={size} />
        <OutsideImage url={pictureUrl} />
      </span>
    )
  }
  const [from, to] = avatarColors(address)
  return (
    <span
      className="z-avatar"
      aria-hidden="true"
      style={{
        width: size,
        height: size,
        backgroundImage: `linear-gradient(135deg in oklch, ${from}, ${to})`,
      }}
    >
      <svg viewBox="0 0 40 40">
        {avatarDots(address).map(({ width, path }) => (
          <path key={width} d={path} strokeWidth={width} />
        ))}
      </svg>
      <OutsideImage url={pictureUrl} />
    </span>
  )
}
