/*
 * Turns a human-readable function signature and its arguments into ABI-encoded call data.
 */
import { encodeFunctionData, parseAbi } from 'viem'

/** `calldata('approve(address,uint256)', spender, 5n)` */
export function calldata(signature: string, ...args: unknown[]) {
  return encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args })
}
