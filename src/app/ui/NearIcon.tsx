/*
 * Puts the NEAR art on a `CoinDisc`, 22 by default.
 */
import { coinArt } from './coinArt.tsx'
import { CoinDisc } from './CoinDisc.tsx'

export function NearIcon({ size = 22 }: { size?: number }) {
  return <CoinDisc art={coinArt.NEAR} size={size} />
}
