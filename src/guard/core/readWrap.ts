import type { Hex } from '#lib/encoding/hex.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'

const DEPOSIT = '0xd0e30db0' // ()
const WITHDRAW = '0x2e1a7d4d' // (uint256)

/** A call that turns the network's coin into its wrapped form, or `unwraps` so much of that. */
export function readWrap(chainId: string, to: string, data: Hex): { unwraps: bigint } | undefined {
  if (curatedToken(chainId, 'native')?.priceAddress?.toLowerCase() !== to.toLowerCase()) return undefined
  if (data === DEPOSIT) return { unwraps: 0n }
  return data.startsWith(WITHDRAW) && data.length === 74
    ? { unwraps: BigInt(`0x${data.slice(10)}`) }
    : undefined
}
