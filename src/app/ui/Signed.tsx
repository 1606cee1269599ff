import { toneOfSign } from '#lib/format/signedText.ts'

import { Money } from './Money.tsx'

/** A gain or a loss as `signedText` writes it: its colour follows the sign, so that zero has neither. */
export function Signed({ children }: { children: string }) {
  return <Money tone={toneOfSign(children)}>{children}</Money>
}
