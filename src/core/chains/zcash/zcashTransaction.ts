/*
 * Makes the two byte forms of a transparent Zcash transaction: the hash that a key signs for one
 * input, and the finished transaction. A caller hashes each input by its place, turns the
 * signatures into unlocking scripts and hands these to the encoder in the same order. Header and
 * sequence come from one source for both, so what is signed is what gets encoded.
 */
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import {
  type Outpoint,
  type UtxoTxOutput,
  encodeLength,
  encodeOutpoint,
  encodeOutput,
  encodeSized,
} from '#core/chains/utxo/transactionCodec.ts'

import type { ZcashValidity } from './zcashValidity.ts'
import { type ZcashHeader, encodeZcashHeader, zcashDigest, zcashRootDigest } from './zip244.ts'

/** A version 5 transaction without shielded parts, all of whose coins are locked to one script. */
export interface ZcashTransaction extends ZcashValidity {
  /**
   * The value is signed over but not written into the transaction.
   */
  inputs: readonly (Outpoint & { value: bigint })[]
  lockingScript: Uint8Array
  outputs: readonly UtxoTxOutput[]
}

/**
 * Must be the same in the hash and in the encoding, or the signatures won't match.
 */
const SEQUENCE = new Uint8Array(4).fill(255)

export function zcashSignatureHash(transaction: ZcashTransaction, place: number): Uint8Array {
  const { inputs, outputs, lockingScript } = transaction
  const input = inputs[place]
  if (!input) throw new RangeError('No such input')
  const outpoints = inputs.map(encodeOutpoint)
  const values = inputs.map(({ value }) => new ByteWriter('little').u64(value).done())
  const script = encodeSized(lockingScript)
  // With one lock for all coins, the scripts digest repeats it once per input.
  const everyInput = (part: Uint8Array) => inputs.map(() => part)
  // The leading 1 is the hash type for signing all inputs and outputs. The last digest singles out
  // the input being signed, so each place gets a hash of its own.
  const transparent = zcashDigest(
    'ZTxIdTranspaHash',
    Uint8Array.of(1),
    zcashDigest('ZTxIdPrevoutHash', ...outpoints),
    zcashDigest('ZTxTrAmountsHash', ...values),
    zcashDigest('ZTxTrScriptsHash', ...everyInput(script)),
    zcashDigest('ZTxIdSequencHash', ...everyInput(SEQUENCE)),
    zcashDigest('ZTxIdOutputsHash', ...outputs.map(encodeOutput)),
    zcashDigest(
      'Zcash___TxInHash',
      encodeOutpoint(input),
      new ByteWriter('little').u64(input.value).done(),
      script,
      SEQUENCE,
    ),
  )
  return zcashRootDigest(headerOf(transaction), transparent)
}

/** `scripts` unlock the inputs in their order. */
export function encodeZcashTransaction(
  transaction: ZcashTransaction,
  scripts: readonly Uint8Array[],
): Uint8Array {
  const { inputs, outputs } = transaction
  // An input without a script gets one of length zero.
  const unlocked = inputs.map((input, place) =>
    concatBytes(encodeOutpoint(input), encodeSized(scripts[place] ?? new Uint8Array()), SEQUENCE),
  )
  return concatBytes(
    encodeZcashHeader(headerOf(transaction)),
    encodeLength(inputs.length),
    ...unlocked,
    encodeLength(outputs.length),
    ...outputs.map(encodeOutput),
    // No Sapling spends, no Sapling outputs and no Orchard actions.
    new Uint8Array(3),
  )
}

function headerOf({ branchId, expiryHeight }: ZcashTransaction): ZcashHeader {
  // The top bit of the version is Zcash's overwinter flag, the low bits the 5.
  return { version: 0x80000005, versionGroupId: 0x26a7270a, branchId, lockTime: 0, expiryHeight }
}
