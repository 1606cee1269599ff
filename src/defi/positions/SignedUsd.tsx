/*
 * Rounds to cents before choosing the tone: -0.004 counts as zero and is good, -0.01 is bad.
 */
import { Money } from '#app/ui/Money.tsx'
import { signedUsd } from '#trading/perps/screen/figures.ts'

export function SignedUsd({ usd }: { usd: number }) {
  return <Money tone={Math.round(usd * 100) < 0 ? 'bad' : 'good'}>{signedUsd(usd)}</Money>
}
