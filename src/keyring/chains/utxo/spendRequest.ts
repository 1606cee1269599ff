/*
 * Checks where the outputs of a spend go and adds up values, but compares no totals:
 * ownOrRecipientOutputs looks only at scripts, and sumOf gives 0 for an empty list.
 */
import type { UtxoTxOutput } from '#chains/core/utxo/transactionCodec.ts'
import type { UtxoInput, UtxoOutput } from '#keyring/core/signRequests.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

/** The outputs of a spend, every one of which pays the recipient or comes back. */
export function ownOrRecipientOutputs(
  outputs: readonly UtxoOutput[],
  recipientScriptHex: string,
  changeScript: Uint8Array,
): UtxoTxOutput[] {
  // Hex can come in either case, so the recipient's script and each output's are lowered before
  // they are matched.
  const allowed = [recipientScriptHex.toLowerCase(), bytesToHex(changeScript)]
  if (!outputs.every(({ scriptHex }) => allowed.includes(scriptHex.toLowerCase())))
    throw new Error('Refusing to sign: an output pays neither the recipient nor your change address.')
  return outputs.map(({ scriptHex, value }) => ({ script: hexToBytes(scriptHex), value }))
}

export function sumOf(parts: readonly Pick<UtxoInput | UtxoOutput, 'value'>[]): bigint {
  return parts.reduce((sum, { value }) => sum + value, 0n)
}
