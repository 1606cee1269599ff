/*
 * Draws the vault icon as the brand mark, at size 26 unless the caller gives another.
 */
import { Icon } from '#app/ui/Icon.tsx'

export const BrandMark = ({ size = 26 }: { size?: number }) => (
  <Icon name="vault" size={size} className="kovra-brand" />
)
