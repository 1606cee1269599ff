import './people.css'

import { OutsideImage } from '#app/ui/OutsideImage.tsx'

import { avatarColors } from './avatarColors.ts'
import { avatarDots } from './avatarDots.ts'

/** The disc that stands for an address; it never proves one. A picture, once it has loaded, covers it. */
export function Avatar({
  address,
  size = 36,
  pictureUrl,
}: {
  address: string
  size?: number
  pictureUrl?: string | undefined
}) {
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
