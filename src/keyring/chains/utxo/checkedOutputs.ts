/*
 * Turns the requested outputs into the form that a transaction takes, after checking where each
 * one pays and how much the inputs leave over as a fee; a failed check throws before anything is
 * returned.
 */
import type { UtxoTxOutput } from '#core/chains/utxo/transactionCodec.ts'
import type { UtxoChain, UtxoInput, UtxoOutput } from '#keyring/core/signRequests.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { assertPlausibleUtxoFee } from './assertPlausibleUtxoFee.ts'

interface UtxoSpendRequest {
  inputs: readonly UtxoInput[]
  outputs: readonly UtxoOutput[]
  recipientScriptHex: string
}

/** The outputs of a spend, once each of them pays the recipient or comes back and the fee is one. */
export function checkedOutputs(
  chain: UtxoChain | 'zcash',
  { inputs, outputs, recipientScriptHex }: UtxoSpendRequest,
  changeScript: Uint8Array,
): UtxoTxOutput[] {
  // Scripts are compared whole, so another address form of the same key doesn't count as change.
  const allowed = [recipientScriptHex.toLowerCase(), bytesToHex(changeScript)]
  if (!outputs.every(({ scriptHex }) => allowed.includes(scriptHex.toLowerCase())))
    throw new UserError('Refusing to sign: an output pays neither the recipient nor your change address.')
  // Inputs of 7,000,000 and outputs of 6,990,000 leave a fee of 10,000, which is under every
  // chain's floor.
  assertPlausibleUtxoFee(chain, sumOf(inputs), sumOf(outputs))
  return outputs.map(({ scriptHex, value }) => ({ script: hexToBytes(scriptHex), value }))
}

function sumOf(parts: readonly { value: bigint }[]): bigint {
  return parts.reduce((sum, { value }) => sum + value, 0n)
}
