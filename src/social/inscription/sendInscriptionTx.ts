import { type Hex, encodeFunctionData } from 'viem'

import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { PERSONA_GAS_CAP } from '#core/social/limits.ts'
import type { Fees } from '#core/social/transactionFields.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { type Persona, isWalletPersona } from '#social/personas/Persona.ts'
import { type PersonaCall, type SendOptions, sendAsPersona } from '#social/personas/sendAsPersona.ts'

import { inscriptionContract } from './inscriptionContract.ts'
import { t } from './texts.ts'

/** Nodes refuse to estimate longer calls. */
const ESTIMATED_BYTES = 20_000

interface Call extends SendOptions, Pick<PersonaCall, 'once'> {
  readonly calldata: Uint8Array
  /** The gas of a long call, and of any other that the node can't estimate. */
  readonly gas: bigint
  /** By default what the network asks. */
  readonly fees?: Fees
  /** Under the wallet's approval of an upload. */
  readonly viaUpload?: boolean
}

/** Codes of the errors for a chunk, and for a whole post, that is on chain already. */
export const PART_STORED = 'part-stored'
export const INSCRIBED = 'already-inscribed'
const CODES = new Map([
  ['AlreadyStored', PART_STORED],
  ['AlreadyPublished', INSCRIBED],
])

/** One call of the inscription contract. Never throws. */
export async function sendInscriptionTx(
  persona: Persona,
  { calldata, gas, viaUpload = false, ...options }: Call,
): Promise<EvmOutcome> {
  const { keyring, accountId, persona: number } = persona
  const isWallet = isWalletPersona(number)
  const { address, abi } = inscriptionContract()
  const isLong = calldata.length > ESTIMATED_BYTES
  let code: string | undefined
  const outcome = await sendAsPersona(persona, {
    ...options,
    call: { to: address, data: bytesTo0x(calldata), ...(isLong && { gas }) },
    gas: { marginPercent: 15, extra: 5000n, fallback: gas, max: PERSONA_GAS_CAP },
    errorAbi: abi,
    wouldRevert: (reason) => {
      code = CODES.get(reason)
      // A node that is behind doesn't know of the parts.
      return reason === 'Incomplete' ? t('paused') : undefined
    },
    tooPoor: t(isWallet ? 'walletShort' : 'personaShort'),
    tooMuchGas: t('tooMuchGas'),
    sign: (transaction) => {
      if (!isWallet) return keyring.socialSignTx(accountId, number, transaction)
      return viaUpload
        ? keyring.socialWalletUploadTx(accountId, transaction)
        : keyring.signSocialWalletPost(accountId, transaction)
    },
  })
  return outcome.is === 'unsent' && code
    ? unsent(new UserError(t('alreadyInscribed'), { code, cause: outcome.error }))
    : outcome
}

// Chunks are large, so their calls are put together as bytes: `encodeFunctionData` would go through hex texts.

export function inscribeCalldata(kind: number, ref: Hex, blob: Uint8Array): Uint8Array {
  const data = encodeFunctionData({
    abi: INSCRIPTION_ABI,
    functionName: 'inscribe',
    args: [kind, ref, '0x'],
  })
  return withBytes(data, blob)
}

export function putCalldata(root: Hex, index: number, digest: Hex, chunk: Uint8Array): Uint8Array {
  const data = encodeFunctionData({
    abi: INSCRIPTION_ABI,
    functionName: 'put',
    args: [root, index, digest, '0x'],
  })
  return withBytes(data, chunk)
}

/** `call` ends with the length of its last argument, which is empty. */
function withBytes(call: Hex, bytes: Uint8Array): Uint8Array {
  const padding = new Uint8Array((32 - (bytes.length % 32)) % 32)
  return concatBytes(hexToBytes(call).subarray(0, -4), toBigEndian(bytes.length, 4), bytes, padding)
}
