import './people.css'

import { OutsideImage } from '#app/ui/OutsideImage.tsx'

import { avatarColors } from './avatarColors.ts'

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
      style={{ width: size, height: size, backgroundImage: `linear-gradient(135deg, ${from}, ${to})` }}
    >
      <OutsideImage url={pictureUrl} />
    </span>
  )
}
