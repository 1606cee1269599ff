// The interface of the contract that a passkey account runs (`world/contracts/passkeyAccount`).

import { encodeAbiParameters, encodeFunctionData, keccak256, parseAbi, parseAbiParameters } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'

/**
 * Selects the layout of the digest in `passkeyCallsDigest` and the version in the typed-data
 * domain, so it has to match the code that the account runs.
 */
export type PasskeyVersion = 1 | 2

export interface Call {
  readonly to: Hex
  readonly value: bigint
  readonly data: Hex
}

export interface P256Key {
  readonly x: Hex
  readonly y: Hex
}

/**
 * Kept apart because `sessionAbi.ts` needs it too: `parseAbi` resolves a struct only within the
 * list it is given.
 */
export const CALL_STRUCT = 'struct Call { address to; uint256 value; bytes data; }'

/** What version 2 answers to. Version 1 has no deadline in `executeWithPasskey` and `challengeFor`, which only the relay calls. */
export const PASSKEY_ACCOUNT_ABI = parseAbi([
  CALL_STRUCT,
  'struct Passkey { bytes32 x; bytes32 y; uint64 addedAt; }',
  'struct WebAuthnAuth { bytes authenticatorData; string clientDataJSON; uint256 challengeIndex; uint256 typeIndex; bytes32 r; bytes32 s; }',
  'function addPasskey(bytes32 x, bytes32 y) returns (bytes32)',
  'function removePasskey(bytes32 keyId)',
  'function enrolWithSignature(bytes32 x, bytes32 y, uint256 deadline, bytes signature) returns (bytes32)',
  'function executeWithPasskey(Call[] calls, bytes32 keyId, uint256 deadline, WebAuthnAuth auth) payable',
  'function invalidateNonces()',
  'function execute(Call[] calls) payable',
  'function passkeys() view returns (bytes32[] ids, Passkey[] keys)',
  'function nonce() view returns (uint256)',
  'function enrolNonce() view returns (uint256)',
  'function challengeFor(Call[] calls, uint256 nonce_, uint256 deadline) view returns (bytes32)',
])

/**
 * Hashes the 64 bytes x then y, so swapped coordinates give another id. Neither account nor
 * network enters, so one passkey has the same id on all accounts.
 */
export const passkeyKeyId = ({ x, y }: P256Key): Hex =>
  keccak256(encodeAbiParameters(parseAbiParameters('bytes32, bytes32'), [x, y]))

/** Stands for the batch in what passkeys and session keys sign. */
export const sessionCallsHash = (calls: readonly Call[]): Hex =>
  keccak256(encodeAbiParameters(parseAbiParameters('(address to, uint256 value, bytes data)[]'), [calls]))

/**
 * The contract answers `NotSelf` to other senders, so this data belongs in a call from the account
 * to its own address.
 */
export const encodeAddPasskey = ({ x, y }: P256Key): Hex =>
  encodeFunctionData({ abi: PASSKEY_ACCOUNT_ABI, functionName: 'addPasskey', args: [x, y] })

/**
 * Takes the id from `passkeyKeyId`, not the coordinates, and like `addPasskey` is refused unless
 * the account calls itself.
 */
export const encodeRemovePasskey = (keyId: Hex): Hex =>
  encodeFunctionData({ abi: PASSKEY_ACCOUNT_ABI, functionName: 'removePasskey', args: [keyId] })

/**
 * Packs the batch, in its order, into the data of one call to the account itself.
 */
export const encodeExecute = (calls: readonly Call[]): Hex =>
  encodeFunctionData({ abi: PASSKEY_ACCOUNT_ABI, functionName: 'execute', args: [calls] })
