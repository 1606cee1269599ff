import { V4_CONTRACTS } from '#config/deployment/liquidity.ts'

import { routeRefusal } from './refusals.ts'
import type { EvmExecution } from './route.ts'

export interface RouteInput {
  /** "native" or the address of the token that the person chose to spend. */
  readonly inputToken?: string | undefined
  readonly inputAmountRaw?: bigint | undefined
}

/** Functions of tokens, vaults, NFTs, markets and Permit2 that grant or move holdings, by selector. No router's entry point is among them. */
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
  // Lending markets and pools pay what the account has there to whomever its call names, or let somebody else do that.
  ['0xc04a8a10', 'approveDelegation'], // (address,uint256)
  ['0xeecea000', 'setAuthorization'], // (address,bool)
  ['0x558a7297', 'setOperator'], // (address,bool)
  ['0xc14c11bf', 'setOperator'], // (bytes19,address,uint256)
  ['0x9f5c462a', 'setAccountOperator'], // (address,address,bool)
  ['0xc3c854b6', 'setDelegateApproval'], // (address,bool)
  ['0x110496e5', 'allow'], // (address,bool)
  ['0xe584b654', 'approveForAll'], // (address,bool)
  ['0x17fad7fc', 'batchTransferFrom'], // (address,address,uint256[],uint256[])
  ['0x1f8b5215', 'call'], // (address,address,uint256,bytes)
  ['0xc16ae7a4', 'batch'], // ((address,address,uint256,bytes)[])
  ['0x69328dec', 'withdraw'], // (address,uint256,address)
  ['0x5c2bea49', 'withdraw'], // ((address,address,address,address,uint256),uint256,uint256,address,address)
  ['0xc3b35a7e', 'withdrawTo'], // (address,address,uint256)
  ['0x72d46ac2', 'withdrawCollateral'], // (uint256,address,address)
  ['0x8720316d', 'withdrawCollateral'], // ((address,address,address,address,uint256),uint256,address,address)
  ['0xcd88c072', 'redeemCollateral'], // (uint256,address,address)
  ['0x7d41c86e', 'requestRedeem'], // (uint256,address,address)
  ['0x4b3fd148', 'borrow'], // (uint256,address)
  ['0x50d8cd4b', 'borrow'], // ((address,address,address,address,uint256),uint256,uint256,address,address)
  ['0xc22159b6', 'removeLiquidity'], // (address,address,uint16,uint256,uint256,uint256[],uint256[],address,uint256)
  ['0x81c2fdfb', 'removeLiquidityNATIVE'], // (address,uint16,uint256,uint256,uint256[],uint256[],address,uint256)
  ['0xdd46508f', 'modifyLiquidities'], // (bytes,uint256)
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
  // The position manager also takes batches, so any call to it counts.
  const isPositions = tx.to.toLowerCase() === V4_CONTRACTS.positionManager.toLowerCase()
  const name = TOKEN_FUNCTIONS.get(selector) ?? (isPositions ? 'position' : undefined)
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
