/*
 * Puts the XMR art on a `CoinDisc`, with `mono` passed through.
 */
import { coinArt } from './coinArt.tsx'
import { CoinDisc } from './CoinDisc.tsx'

export function MoneroIcon({ size = 22, mono = false }: { size?: number; mono?: boolean }) {
  return <CoinDisc art={coinArt.XMR} size={size} mono={mono} />
}
