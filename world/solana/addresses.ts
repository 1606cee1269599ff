/*
 * Computes Solana addresses that follow from a program and seeds. Node's hash works synchronously,
 * so callers needn't wait.
 */
import { createHash } from 'node:crypto'

import {
  getAddressDecoder,
  getAddressEncoder,
  isOffCurveAddress,
  type Address,
  type ReadonlyUint8Array,
} from '@solana/kit'
import { ASSOCIATED_TOKEN_PROGRAM_ADDRESS, TOKEN_PROGRAM_ADDRESS } from '@solana-program/token'

export const WRAPPED_SOL = 'So11111111111111111111111111111111111111112' as Address

export const bytesOf = (address: Address): ReadonlyUint8Array => getAddressEncoder().encode(address)

/** A program-derived address, without the `await` that a model can't have. A text is a seed in UTF-8. */
export function derivedAddress(
  program: Address,
  ...seeds: readonly (string | ReadonlyUint8Array)[]
): Address {
  // A derived address must lie off the curve, so that no private key can belong to it. Counting
  // down from 255 and taking the first that fits gives the canonical bump.
  for (let bump = 255; ; bump--) {
    const hash = createHash('sha256')
    for (const part of [...seeds, Uint8Array.of(bump), bytesOf(program), 'ProgramDerivedAddress'])
      hash.update(part as string | Uint8Array)
    const address = getAddressDecoder().decode(hash.digest())
    if (isOffCurveAddress(address)) return address
  }
}

export function tokenAccountOf(
  owner: Address,
  mint: Address,
  program: Address = TOKEN_PROGRAM_ADDRESS,
): Address {
  // The token program is itself a seed. One owner and mint therefore have different accounts under
  // the two programs, and `program` must be the mint's owner.
  return derivedAddress(ASSOCIATED_TOKEN_PROGRAM_ADDRESS, bytesOf(owner), bytesOf(program), bytesOf(mint))
}
