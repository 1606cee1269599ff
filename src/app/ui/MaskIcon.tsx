/*
 * Draws the mask through `Icon`, 20 pixels wide unless told otherwise.
 */
import { Icon } from './Icon.tsx'

export function MaskIcon({ size = 20 }: { size?: number }) {
  return <Icon name="mask" size={size} />
}
