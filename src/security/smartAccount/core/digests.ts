// What passkeys, the account's key and session keys sign. Each is bound to one network, account and nonce.

import { encodeAbiParameters, hashTypedData, keccak256, parseAbiParameters, stringToHex } from 'viem'

import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type Call, sessionCallsHash, type P256Key, type PasskeyVersion } from './accountAbi.ts'

/**
 * Ten minutes, in seconds.
 */
const PASSKEY_CALL_WINDOW = 600

/**
 * Hashed character by character into the first word of the digest, so even an added space would
 * change what is signed. The text differs between versions, which keeps a signature for one from
 * serving the other.
 */
const EXECUTE_TYPE_V1 =
  'ZelvarPasskeyAccount.execute(uint256 chainId,address account,uint256 nonce,bytes32 callsHash)'
const EXECUTE_TYPE_V2 =
  'ZelvarPasskeyAccount.execute(uint256 chainId,address account,uint256 nonce,uint256 deadline,bytes32 callsHash)'

/**
 * A union, so that version 2 can't be signed without a deadline, nor version 1 with one.
 */
export type ExecuteParams = { readonly version: 1 } | { readonly version: 2; readonly deadline: bigint }

/** The WebAuthn challenge of a batch. */
export function passkeyCallsDigest(
  calls: readonly Call[],
  nonce: bigint,
  account: Hex,
  params: ExecuteParams,
  chainId = MONAD_CHAIN_ID,
): Hex {
  const typeHash = keccak256(stringToHex(params.version === 2 ? EXECUTE_TYPE_V2 : EXECUTE_TYPE_V1))
  // The order follows the type strings above. Version 2 encodes six words (192 bytes) and version
  // 1 five (160), with the hash of the calls last in both. `as const` keeps the tuple types
  // through the spread.
  const head = [typeHash, BigInt(chainId), account, nonce] as const
  return keccak256(
    params.version === 2
      ? encodeAbiParameters(parseAbiParameters('bytes32, uint256, address, uint256, uint256, bytes32'), [
          ...head,
          params.deadline,
          sessionCallsHash(calls),
        ])
      : encodeAbiParameters(parseAbiParameters('bytes32, uint256, address, uint256, bytes32'), [
          ...head,
          sessionCallsHash(calls),
        ]),
  )
}

/** In seconds. By the later of the two clocks, so that a slow device doesn't sign what has expired. */
export function passkeyCallDeadline(now: number, chainTime = 0, window = PASSKEY_CALL_WINDOW): bigint {
  // For example, now 1000.7 and chain time 1005 give 1605. Rounding down is needed because
  // `BigInt` throws on a fraction; without a chain time the device's clock decides.
  return BigInt(Math.floor(Math.max(now, chainTime)) + window)
}

/**
 * The account stands as `verifyingContract`, so the same message gives a different hash for
 * another account, network or version.
 */
const domainOf = (account: Hex, chainId: number, version: PasskeyVersion) => ({
  name: 'ZelvarPasskeyAccount',
  version: String(version),
  chainId,
  verifyingContract: account,
})

/** Ready for `JSON.stringify`. */
export function enrolTypedData(
  account: Hex,
  { x, y }: P256Key,
  nonce: bigint,
  deadline: bigint,
  chainId = MONAD_CHAIN_ID,
  version: PasskeyVersion = 2,
) {
  // `nonce` and `deadline` become strings because `JSON.stringify` throws on a bigint.
  // `EIP712Domain` is spelled out since the signer gets this object as JSON text and has nothing
  // else to take the domain's fields from.
  return {
    domain: domainOf(account, chainId, version),
    types: {
      EIP712Domain: [
        { name: 'name', type: 'string' },
        { name: 'version', type: 'string' },
        { name: 'chainId', type: 'uint256' },
        { name: 'verifyingContract', type: 'address' },
      ],
      Enrol: [
        { name: 'x', type: 'bytes32' },
        { name: 'y', type: 'bytes32' },
        { name: 'nonce', type: 'uint256' },
        { name: 'deadline', type: 'uint256' },
      ],
    },
    primaryType: 'Enrol',
    message: { x, y, nonce: String(nonce), deadline: String(deadline) },
  }
}

/**
 * Differs from `enrolTypedData` in keeping bigints, because it goes straight to `hashTypedData`
 * and not through JSON. The batch enters as `callsHash`, so the session key signs one fixed word
 * however many calls there are, and their order counts.
 */
function sessionExecuteTypedData(
  account: Hex,
  signer: Hex,
  nonce: bigint,
  deadline: bigint,
  calls: readonly Call[],
  chainId = MONAD_CHAIN_ID,
  version: PasskeyVersion = 2,
) {
  return {
    domain: domainOf(account, chainId, version),
    types: {
      SessionExecute: [
        { name: 'signer', type: 'address' },
        { name: 'nonce', type: 'uint256' },
        { name: 'deadline', type: 'uint256' },
        { name: 'callsHash', type: 'bytes32' },
      ],
    },
    primaryType: 'SessionExecute',
    message: { signer, nonce, deadline, callsHash: sessionCallsHash(calls) },
  } as const
}

/** What a session key signs for `executeWithSession`. */
export const sessionExecuteDigest = (...batch: Parameters<typeof sessionExecuteTypedData>): Hex =>
  hashTypedData(sessionExecuteTypedData(...batch))
