/*
 * Draws `coinArt.ZEC` through `CoinDisc`, at size 22 unless told otherwise.
 */
import { coinArt } from './coinArt.tsx'
import { CoinDisc } from './CoinDisc.tsx'

export function ZcashIcon({ size = 22, mono = false }: { size?: number; mono?: boolean }) {
  return <CoinDisc art={coinArt.ZEC} size={size} mono={mono} />
}
