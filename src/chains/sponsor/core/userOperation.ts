// ERC-4337 v0.7 user operations of an account that EIP-7702 has delegated to the stateless delegator.

import {
  concatHex,
  encodeAbiParameters,
  encodeFunctionData,
  getAddress,
  keccak256,
  pad,
  parseAbi,
  parseAbiItem,
  parseAbiParameters,
  toHex,
} from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'

export const MONAD_CHAIN_ID = 143
export const ENTRY_POINT_V07 = '0x0000000071727De22E5E9d8BAf0edAc6f37da032'

export const ENTRY_POINT_ABI = parseAbi([
  'function getNonce(address sender, uint192 key) view returns (uint256)',
  'function incrementNonce(uint192 key)',
])

export const USER_OPERATION_EVENT = parseAbiItem(
  'event UserOperationEvent(bytes32 indexed userOpHash, address indexed sender, address indexed paymaster, uint256 nonce, bool success, uint256 actualGasCost, uint256 actualGasUsed)',
)

const ACCOUNT_ABI = parseAbi([
  'function execute(bytes32 mode, bytes executionCalldata)',
  'function validateUserOp((address sender,uint256 nonce,bytes initCode,bytes callData,bytes32 accountGasLimits,uint256 preVerificationGas,bytes32 gasFees,bytes paymasterAndData,bytes signature) userOp, bytes32 userOpHash, uint256 missingAccountFunds) returns (uint256 validationData)',
])

/** ERC-7579: a batch that reverts as a whole. */
const BATCH_MODE = pad('0x01', { dir: 'right' })

/** Recovers to some address, so that validation runs to its end during an estimate. */
const PLACEHOLDER_SIGNATURE: Hex = `0x79be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798${'7f'.repeat(32)}1b`

const PACKED_USER_OP_TYPES = {
  PackedUserOperation: [
    { name: 'sender', type: 'address' },
    { name: 'nonce', type: 'uint256' },
    { name: 'initCode', type: 'bytes' },
    { name: 'callData', type: 'bytes' },
    { name: 'accountGasLimits', type: 'bytes32' },
    { name: 'preVerificationGas', type: 'uint256' },
    { name: 'gasFees', type: 'bytes32' },
    { name: 'paymasterAndData', type: 'bytes' },
    { name: 'entryPoint', type: 'address' },
  ],
}

export interface GaslessCall {
  readonly to: Hex
  readonly value?: bigint
  readonly data?: Hex
}

export interface UserOpGas {
  readonly verification: bigint
  readonly call: bigint
  readonly preVerification: bigint
}

/** An operation before its gas limits are known. */
export interface UserOpDraft {
  readonly sender: Hex
  readonly nonce: bigint
  readonly callData: Hex
  readonly gasFees: Hex
}

/** As the relay takes it, less the signature. */
export interface PackedUserOp {
  readonly sender: Hex
  readonly nonce: string
  readonly initCode: '0x'
  readonly callData: Hex
  readonly accountGasLimits: Hex
  readonly preVerificationGas: string
  readonly gasFees: Hex
  readonly paymasterAndData: '0x'
}

export function packUint128Pair(high: bigint, low: bigint): Hex {
  return concatHex([toHex(high, { size: 16 }), toHex(low, { size: 16 })])
}

export function encodeBatchExecute(calls: readonly GaslessCall[]): Hex {
  const batch = calls.map(({ to, value = 0n, data = '0x' }) => [getAddress(to), value, data] as const)
  const executions = encodeAbiParameters(parseAbiParameters('(address,uint256,bytes)[]'), [batch])
  return encodeFunctionData({ abi: ACCOUNT_ABI, functionName: 'execute', args: [BATCH_MODE, executions] })
}

export function defaultUserOpGas(callCount: number): UserOpGas {
  return { call: 120_000n * BigInt(Math.max(1, callCount)), verification: 150_000n, preVerification: 60_000n }
}

/** Each estimate plus 20 %, rounded up; the default where there is none. */
export function userOpGasLimits(
  verification: bigint | undefined,
  call: bigint | undefined,
  callCount: number,
): UserOpGas {
  const defaults = defaultUserOpGas(callCount)
  const raised = (estimate: bigint | undefined) => (estimate ? (estimate * 120n + 99n) / 100n : undefined)
  return {
    ...defaults,
    verification: raised(verification) ?? defaults.verification,
    call: raised(call) ?? defaults.call,
  }
}

export function packUserOp(draft: UserOpDraft, gas: UserOpGas): PackedUserOp {
  return {
    ...draft,
    nonce: String(draft.nonce),
    initCode: '0x',
    accountGasLimits: packUint128Pair(gas.verification, gas.call),
    preVerificationGas: String(gas.preVerification),
    paymasterAndData: '0x',
  }
}

/** The call with which the entry point would validate the operation. */
export function encodeValidation(draft: UserOpDraft, gas: UserOpGas): Hex {
  const operation = {
    ...packUserOp(draft, gas),
    nonce: draft.nonce,
    preVerificationGas: gas.preVerification,
    signature: PLACEHOLDER_SIGNATURE,
  }
  const args = [operation, pad('0x00'), 0n] as const
  return encodeFunctionData({ abi: ACCOUNT_ABI, functionName: 'validateUserOp', args })
}

/** What the key ring signs, as JSON. */
export function userOpTypedData(operation: PackedUserOp): string {
  return JSON.stringify({
    domain: {
      name: 'EIP7702StatelessDeleGator',
      version: '1',
      chainId: MONAD_CHAIN_ID,
      verifyingContract: operation.sender,
    },
    types: PACKED_USER_OP_TYPES,
    primaryType: 'PackedUserOperation',
    message: { ...operation, entryPoint: ENTRY_POINT_V07 },
  })
}

/** How the entry point names the operation in its event. Operations that share a nonce differ in this. */
export function userOpHash(operation: PackedUserOp): Hex {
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
  const bound = [keccak256(fields), ENTRY_POINT_V07, BigInt(MONAD_CHAIN_ID)] as const
  return keccak256(encodeAbiParameters(parseAbiParameters('bytes32, address, uint256'), bound))
}
