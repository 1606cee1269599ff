import { routeRefusal } from './refusals.ts'
import type { EvmExecution } from './route.ts'

export interface RouteInput {
  /** "native" or the address of the token that the person chose to spend. */
  readonly inputToken?: string | undefined
  readonly inputAmountRaw?: bigint | undefined
}

/** Functions of tokens, vaults, NFTs and Permit2 that grant or move holdings, by selector. No router's entry point is among them. */
const TOKEN_FUNCTIONS: ReadonlyMap<string, string> = new Map([
  ['0x095ea7b3', 'approve'], // (address,uint256)
  ['0x39509351', 'increaseAllowance'], // (address,uint256)
  ['0xd73dd623', 'increaseApproval'], // (address,uint256)
  ['0x3177029f', 'approveAndCall'], // (address,uint256)
  ['0xcae9ca51', 'approveAndCall'], // (address,uint256,bytes)
  ['0xa22cb465', 'setApprovalForAll'], // (address,bool)
  ['0xd505accf', 'permit'], // (address,address,uint256,uint256,uint8,bytes32,bytes32)
  ['0x8fcbaf0c', 'permit'], // (address,address,uint256,uint256,bool,uint8,bytes32,bytes32)
  ['0x23b872dd', 'transferFrom'], // (address,address,uint256)
  ['0x42842e0e', 'safeTransferFrom'], // (address,address,uint256)
  ['0xb88d4fde', 'safeTransferFrom'], // (address,address,uint256,bytes)
  ['0xf242432a', 'safeTransferFrom'], // (address,address,uint256,uint256,bytes)
  ['0x2eb2c2d6', 'safeBatchTransferFrom'], // (address,address,uint256[],uint256[],bytes)
  ['0x1296ee62', 'transferAndCall'], // (address,uint256)
  ['0x4000aea0', 'transferAndCall'], // (address,uint256,bytes)
  ['0xba087652', 'redeem'], // (uint256,address,address)
  ['0xb460af94', 'withdraw'], // (uint256,address,address)
  ['0x87517c45', 'approve'], // (address,address,uint160,uint48)
  ['0x2b67b570', 'permit'], // (address,((address,uint160,uint48,uint48),address,uint256),bytes)
  ['0x2a2d80d1', 'permit'], // (address,((address,uint160,uint48,uint48)[],address,uint256),bytes)
  ['0x36c78516', 'transferFrom'], // (address,address,uint160,address)
  ['0x0d58b1db', 'transferFrom'], // ((address,address,uint160,address)[])
])

const TRANSFER = '0xa9059cbb'
/** Where the amount of `transfer(address,uint256)` stands in the calldata's text. */
const AMOUNT = { from: 74, to: 138 }

/**
 * Refuses a route whose own call is a token function: aimed at any token that the account holds, it would need no
 * approval to drain it. Some bridges do take their deposit as a plain `transfer`, so that passes for the input.
 */
export function tokenCallRefusal(
  { tx, feeTransfer }: EvmExecution,
  { inputToken, inputAmountRaw = 0n }: RouteInput,
): string | undefined {
  const selector = tx.data.slice(0, 10).toLowerCase()
  const name = TOKEN_FUNCTIONS.get(selector)
  if (name) return routeRefusal('tokenCall', { name })
  if (selector !== TRANSFER) return undefined

  if (tx.to.toLowerCase() !== inputToken?.toLowerCase()) {
    return routeRefusal('otherToken')
  }
  const word = tx.data.slice(AMOUNT.from, AMOUNT.to)
  const limit = inputAmountRaw - (feeTransfer?.side === 'input' ? feeTransfer.amount : 0n)
  // Old token contracts read missing calldata as zeros, which shifts a short amount upwards.
  if (!/^[0-9a-f]{64}$/i.test(word) || BigInt(`0x${word}`) > limit) {
    return routeRefusal('transfersMore')
  }
  return undefined
}
