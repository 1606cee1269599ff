/*
 * Describes the session functions of the account contract in both versions and encodes the calls
 * that grant, use and revoke a session. The two ABIs share their function list but define `Policy`
 * and `SessionView` differently, so a reader picks one through `sessionAbiFor`, while the encoders
 * here use version 2. A batch for `encodeExecuteWithSession` has to be signed beforehand, over the
 * same calls, signer and deadline.
 */
import { encodeFunctionData, parseAbi } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'

import { type Call, CALL_STRUCT } from './accountAbi.ts'
import type { Permission } from './sessionPolicy.ts'

/**
 * Names `Policy` and `SessionView` without defining them, so it can't be parsed alone; the lists
 * below add their own structs. Struct fields enter a function's signature, so `grantSession` has
 * another selector in each version, while `revokeSession` and `executeWithSession` keep theirs.
 */
const SHARED = [
  CALL_STRUCT,
  'function revokeSession(address signer)',
  'function executeWithSession(Call[] calls, address signer, uint256 deadline, bytes signature) payable',
  'function sessionDigest(address signer, uint256 nonce_, uint256 deadline, Call[] calls) view returns (bytes32)',
  'function sessionSigners() view returns (address[])',
  'event SessionGranted(address indexed signer, uint64 validUntil, uint32 window, uint128 nativeCap)',
  'event SessionRevoked(address indexed signer)',
  'event SessionExecuted(address indexed signer, uint256 indexed nonce, uint256 calls)',
  'function grantSession(address signer, Policy p)',
  'function session(address signer) view returns (SessionView v)',
] as const

export const SESSION_ABI_V1 = parseAbi([
  ...SHARED,
  'struct Policy { uint64 validUntil; uint32 window; uint128 nativeCap; address[] targets; address[] tokens; uint128[] tokenCaps; }',
  'struct SessionView { uint64 validUntil; uint32 window; uint128 nativeCap; uint64 windowStart; uint128 spentNative; uint256 nonce; address[] targets; address[] tokens; uint128[] tokenCaps; uint128[] spentTokens; }',
])

/**
 * The order of fields is the encoding, so it has to be the contract's. Here `permissions` take the
 * place of `targets` in `Policy`, yet `SessionView` carries both.
 */
const SESSION_ABI_V2 = parseAbi([
  ...SHARED,
  'struct ArgRule { uint32 offset; bytes32 value; }',
  'struct Permission { address target; bytes4 selector; ArgRule[] rules; }',
  'struct Policy { uint64 validUntil; uint32 window; uint128 nativeCap; uint128 gasCap; Permission[] permissions; address[] tokens; uint128[] tokenCaps; }',
  'struct SessionView { uint64 validUntil; uint32 window; uint128 nativeCap; uint128 gasCap; uint64 windowStart; uint128 spentNative; uint128 spentGas; uint256 nonce; bool v2; address[] targets; address[] tokens; uint128[] tokenCaps; uint128[] spentTokens; Permission[] permissions; }',
])

/**
 * Any number but 2 gets version 1. The answer of `session` has to be decoded with the account's
 * own version, as the layouts differ.
 */
export const sessionAbiFor = (version: number) => (version === 2 ? SESSION_ABI_V2 : SESSION_ABI_V1)

/** Times in seconds, caps in base units for each window. */
export interface SessionGrant {
  readonly validUntil: bigint
  /**
   * A plain number, since viem takes a uint32 as one, while the uint64 and uint128 fields are
   * bigints.
   */
  readonly window: number
  readonly nativeCap: bigint
  readonly gasCap: bigint
  readonly permissions: readonly Permission[]
  /**
   * Pairs, so that a cap can't lose its token; the contract takes two parallel arrays.
   */
  readonly tokens: readonly { readonly address: Hex; readonly cap: bigint }[]
}

/** Grants are only ever written in the form of version 2. */
export function encodeGrantSession(signer: Hex, { tokens, ...grant }: SessionGrant): Hex {
  // Both arrays come from one list and so agree by index: A with 5 and B with 7 become `[A, B]`
  // and `[5, 7]`. The remaining fields pass by name, so they must be called as in `Policy`.
  const policy = {
    ...grant,
    tokens: tokens.map(({ address }) => address),
    tokenCaps: tokens.map(({ cap }) => cap),
  }
  return encodeFunctionData({ abi: SESSION_ABI_V2, functionName: 'grantSession', args: [signer, policy] })
}

/**
 * Takes just an address, so the data is the same for either version.
 */
export const encodeRevokeSession = (signer: Hex): Hex =>
  encodeFunctionData({ abi: SESSION_ABI_V2, functionName: 'revokeSession', args: [signer] })

export function encodeExecuteWithSession(
  calls: readonly Call[],
  signer: Hex,
  deadline: bigint,
  signature: Hex,
): Hex {
  // The contract gets no nonce here, though `sessionExecuteDigest` includes one: a signature made
  // with another nonce than the contract's won't match.
  const args = [calls, signer, deadline, signature] as const
  return encodeFunctionData({ abi: SESSION_ABI_V2, functionName: 'executeWithSession', args })
}
