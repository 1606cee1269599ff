// User operations of ERC-4337, version 0.7: what smart accounts run in place of transactions.

import {
  concatHex,
  encodeAbiParameters,
  keccak256,
  parseAbi,
  parseAbiItem,
  parseAbiParameters,
  toHex,
} from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'

/** The same contract on every network. */
export const ENTRY_POINT_V07 = '0x0000000071727De22E5E9d8BAf0edAc6f37da032'

export const ENTRY_POINT_ABI = parseAbi([
  'struct PackedUserOperation { address sender; uint256 nonce; bytes initCode; bytes callData; bytes32 accountGasLimits; uint256 preVerificationGas; bytes32 gasFees; bytes paymasterAndData; bytes signature; }',
  'function handleOps(PackedUserOperation[] ops, address beneficiary)',
  'function getUserOpHash(PackedUserOperation op) view returns (bytes32)',
  'function getNonce(address sender, uint192 key) view returns (uint256)',
  'function incrementNonce(uint192 key)',
  'function balanceOf(address account) view returns (uint256)',
  'function withdrawTo(address withdrawAddress, uint256 amount)',
  'error FailedOp(uint256 opIndex, string reason)',
  'error FailedOpWithRevert(uint256 opIndex, string reason, bytes inner)',
])

export const USER_OPERATION_EVENT = parseAbiItem(
  'event UserOperationEvent(bytes32 indexed userOpHash, address indexed sender, address indexed paymaster, uint256 nonce, bool success, uint256 actualGasCost, uint256 actualGasUsed)',
)

/** Without its signature. Its whole numbers are decimal texts, so that it can be sent as JSON. */
export interface PackedUserOp {
  readonly sender: Hex
  readonly nonce: string
  readonly initCode: Hex
  readonly callData: Hex
  /** The limits for verification and for the call. */
  readonly accountGasLimits: Hex
  readonly preVerificationGas: string
  /** The highest priority fee and the highest fee, each for a unit of gas. */
  readonly gasFees: Hex
  readonly paymasterAndData: Hex
}

export function packUint128Pair(high: bigint, low: bigint): Hex {
  return concatHex([toHex(high, { size: 16 }), toHex(low, { size: 16 })])
}

/** How the entry point names the operation in its event. Operations that share a nonce differ in this. */
export function userOpHashV07(operation: PackedUserOp, chainId: number): Hex {
  const fields = encodeAbiParameters(
    parseAbiParameters('address, uint256, bytes32, bytes32, bytes32, uint256, bytes32, bytes32'),
    [
      operation.sender,
      BigInt(operation.nonce),
      keccak256(operation.initCode),
      keccak256(operation.callData),
      operation.accountGasLimits,
      BigInt(operation.preVerificationGas),
      operation.gasFees,
      keccak256(operation.paymasterAndData),
    ],
  )
  const bound = [keccak256(fields), ENTRY_POINT_V07, BigInt(chainId)] as const
  return keccak256(encodeAbiParameters(parseAbiParameters('bytes32, address, uint256'), bound))
}
