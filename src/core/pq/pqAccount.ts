// The post-quantum account on EVM networks (`world/contracts/pq`): its address, its calls and what its keys sign.

import {
  concatHex,
  decodeFunctionData,
  encodeAbiParameters,
  encodeFunctionData,
  getContractAddress,
  keccak256,
  parseAbi,
  parseAbiParameters,
  stringToHex,
  toHex,
} from 'viem'

import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import { bytesTo0x, type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import type { PqPublicKey } from './pqPublicKey.ts'

/** Which key made a signature: the everyday one, which only runs calls, or the root key, which only replaces it. */
export const PQ_ROLE_HOT = 0
export const PQ_ROLE_ROOT = 1

const PQ_OP_DOMAIN = keccak256(stringToHex('ZelvarPQAccount.v1'))

export const PQ_ACCOUNT_ABI = parseAbi([
  'struct Call { address to; uint256 value; bytes data; }',
  'function execute(Call[] calls) payable',
  'function rotateHotKey(bytes32 pkSeed, bytes32 pkRoot, uint64 index)',
  'function hotKey() view returns (bytes32 pkSeed, bytes32 pkRoot)',
  'function rootKey() view returns (bytes32 pkSeed, bytes32 pkRoot)',
  'function hotIndex() view returns (uint64)',
  'function hotUses() view returns (uint64)',
  'function rootUses() view returns (uint64)',
])

export const PQ_FACTORY_ABI = parseAbi([
  'function createAccount(bytes32 rootSeed, bytes32 rootRoot, bytes32 hotSeed, bytes32 hotRoot) returns (address)',
  'function accountAddress(bytes32 rootSeed, bytes32 rootRoot, bytes32 hotSeed, bytes32 hotRoot) view returns (address)',
])

export interface PqCall {
  readonly to: Hex
  readonly value: bigint
  readonly data: Hex
}

/** The address depends on the first everyday key, never on the present one. */
export function pqAccountAddress(root: PqPublicKey, firstHot: PqPublicKey): Hex {
  return getContractAddress({
    opcode: 'CREATE2',
    from: pqContracts().factory,
    salt: keccak256(
      encodeAbiParameters(parseAbiParameters('bytes32, bytes32, bytes32, bytes32'), words(root, firstHot)),
    ),
    bytecode: concatHex(['0x602c3d8160093d39f3', pqCloneRuntimeCode()]),
  })
}

/** What stands at the address of an account: a proxy that delegates to the implementation. */
export function pqCloneRuntimeCode(): Hex {
  const { implementation } = pqContracts()
  return concatHex(['0x3d3d3d3d363d3d37363d73', lower(implementation), '0x5af43d3d93803e602a57fd5bf3'])
}

/** The part of an account's first operation that creates it. */
export function pqAccountInitCode(root: PqPublicKey, firstHot: PqPublicKey): Hex {
  const args = words(root, firstHot)
  const creation = encodeFunctionData({ abi: PQ_FACTORY_ABI, functionName: 'createAccount', args })
  return concatHex([lower(pqContracts().factory), creation])
}

export function encodePqExecute(calls: readonly PqCall[]): Hex {
  return encodeFunctionData({ abi: PQ_ACCOUNT_ABI, functionName: 'execute', args: [calls] })
}

/** `index` is that of the new key. */
export function encodePqRotate({ pkSeed, pkRoot }: PqPublicKey, index: number): Hex {
  const args = [pkSeed, pkRoot, BigInt(index)] as const
  return encodeFunctionData({ abi: PQ_ACCOUNT_ABI, functionName: 'rotateHotKey', args })
}

export type PqAccountCall =
  | { readonly is: 'execute'; readonly calls: readonly PqCall[] }
  | { readonly is: 'rotate'; readonly key: PqPublicKey; readonly index: bigint }

/** Throws for any other function, and for bytes that only another encoder would write. */
export function readPqAccountCall(callData: Hex): PqAccountCall {
  const { functionName, args } = decodeFunctionData({ abi: PQ_ACCOUNT_ABI, data: callData })
  if (functionName !== 'execute' && functionName !== 'rotateHotKey')
    throw new UserError('Refusing to sign: not an account operation')
  if (encodeFunctionData({ abi: PQ_ACCOUNT_ABI, functionName, args } as never) !== lower(callData))
    throw new UserError('Refusing to sign: non-canonical call data')
  if (functionName === 'execute') return { is: 'execute', calls: args[0] }
  const [pkSeed, pkRoot, index] = args
  return { is: 'rotate', key: { pkSeed, pkRoot }, index }
}

/** What a key signs for an operation. `validUntil` is in Unix seconds. */
export function pqOperationDigest(operation: {
  sender: Hex
  role: number
  validUntil: number
  userOpHash: Hex
  chainId: number
}): Uint8Array {
  const { sender, role, validUntil, userOpHash, chainId } = operation
  const fields = parseAbiParameters('bytes32, uint256, address, uint8, uint48, bytes32')
  const values = [PQ_OP_DOMAIN, BigInt(chainId), sender, role, validUntil, userOpHash] as const
  return hexToBytes(keccak256(encodeAbiParameters(fields, values)))
}

export function pqSignatureEnvelope(role: number, validUntil: number, signature: Uint8Array): Hex {
  return concatHex([toHex(role, { size: 1 }), toHex(validUntil, { size: 6 }), bytesTo0x(signature)])
}

export function pqContracts() {
  if (!PQ_CONTRACTS)
    throw new UserError('Post-quantum accounts are not available yet.', { code: 'pq-not-deployed' })
  return PQ_CONTRACTS
}

const words = (root: PqPublicKey, hot: PqPublicKey) =>
  [root.pkSeed, root.pkRoot, hot.pkSeed, hot.pkRoot] as const

const lower = (hex: Hex) => hex.toLowerCase() as Hex
