import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { OutsideImage } from './OutsideImage.tsx'

/** A square picture from outside. Dots stand there while it loads, when it fails, and in privacy mode. */
export function Artwork({ url, icon = 'nfts' }: { url: string | undefined; icon?: IconName | undefined }) {
  return (
    <span className="z-art">
      <Icon name={icon} />
      <OutsideImage url={url} />
    </span>
  )
}
