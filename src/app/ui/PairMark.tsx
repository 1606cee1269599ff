/*
 * Draws the icons of two tokens in one span, the base before the quote.
 */
import { TokenIcon } from './TokenIcon.tsx'
import type { TokenPicture } from './tokenImageCandidates.ts'

export function PairMark({ base, quote }: { base: TokenPicture; quote: TokenPicture }) {
  return (
    <span className="z-duo">
      <TokenIcon {...base} />
      <TokenIcon {...quote} />
    </span>
  )
}
