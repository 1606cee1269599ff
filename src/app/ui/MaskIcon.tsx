import { Icon } from './Icon.tsx'

/** The sign of the privacy screens. */
export function MaskIcon({ size = 20 }: { size?: number }) {
  return <Icon name="mask" size={size} />
}
