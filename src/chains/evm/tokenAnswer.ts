import type { Hex } from '#lib/encoding/hex.ts'

// ERC-20 lets a token refuse by returning false instead of reverting. The transaction then succeeds and moves nothing.

const TRANSFER = '0xa9059cbb'
const TRANSFER_FROM = '0x23b872dd'
const APPROVE = '0x095ea7b3'

export function isTokenTransfer(data: Hex): boolean {
  return data.startsWith(TRANSFER) || data.startsWith(TRANSFER_FROM)
}

/** Old tokens return nothing at all, which is not a refusal. */
export function returnsFalse(data: Hex | undefined, answer: Hex | undefined): boolean {
  if (!data || !(isTokenTransfer(data) || data.startsWith(APPROVE))) return false
  return answer !== undefined && /^0x0{64}$/.test(answer)
}
