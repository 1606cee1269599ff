import { decodeFunctionData, parseAbi } from 'viem'

import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const TOKEN_CALLS = parseAbi([
  'function approve(address spender, uint256 amount)',
  // Permit2's.
  'function approve(address token, address spender, uint160 amount, uint48 expiration)',
  'function increaseAllowance(address spender, uint256 addedValue)',
  'function increaseApproval(address spender, uint256 addedValue)',
  'function decreaseAllowance(address spender, uint256 subtractedValue)',
  'function setApprovalForAll(address operator, bool approved)',
  'function permit(address owner, address spender, uint256 value, uint256 deadline, uint8 v, bytes32 r, bytes32 s)',
  'function transfer(address to, uint256 amount)',
  'function transferFrom(address from, address to, uint256 amount)',
  'function safeTransferFrom(address from, address to, uint256 tokenId)',
])

/** A call that grants or moves tokens or NFTs; nothing for other calldata. The data is in lower case. */
export function decodeTokenCall(data: Hex) {
  return attempt(() => decodeFunctionData({ abi: TOKEN_CALLS, data }))
}
