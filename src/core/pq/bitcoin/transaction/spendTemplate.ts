import { type Outpoint, type UtxoTxOutput, encodeLength } from '#core/chains/utxo/transactionCodec.ts'
import type { PqsbLayout } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import type { VaultTx } from './VaultTx.ts'

/** An output that anybody may spend. A later transaction does, to pay a higher fee for both. */
export const ANCHOR_SCRIPT = hexToBytes('51024e73')
export const ANCHOR_VALUE = 240n

/** Without relative locktime. The search puts its nonce into the lower bits. */
export const SEARCH_SEQUENCE = 0x80000000

/** The least that an output may hold for nodes to pass the transaction on. */
export function dustThreshold(script: Uint8Array): bigint {
  const [first, second] = script
  if (script.length === 4 && first === 0x51 && second === 2) return ANCHOR_VALUE
  if (script.length === 22 && first === 0) return 294n
  if (script.length === 34 && (first === 0 || first === 0x51)) return 330n
  return first === 0x6a ? 0n : 546n
}

/** The unsigned spend of one vault output, before the search. */
export function spendTemplate(coin: Outpoint & { value: bigint }, outputs: readonly UtxoTxOutput[]): VaultTx {
  if (outputs.length === 0) throw new Error('a spend needs an output')
  if (outputs.some(({ script, value }) => value < dustThreshold(script)))
    throw new Error('an output is below the dust threshold and would not relay')
  if (outputs.reduce((sum, { value }) => sum + value, 0n) > coin.value)
    throw new Error("outputs exceed the vault output's value")
  const { txid, vout } = coin
  const input = { txid, vout, sequence: SEARCH_SEQUENCE + 1, scriptSig: new Uint8Array(), witness: [] }
  return { version: 2, inputs: [input], outputs: outputs.map((output) => ({ ...output })), lockTime: 0 }
}

/** How large a signed spend is at most, in virtual bytes. */
export function estimateSpendVsize(
  { commitments, lengths, pins, tags }: PqsbLayout,
  outputScripts: readonly Uint8Array[],
  witnessScriptLength: number,
): number {
  const indexBytes = commitments + (tags ? 8 : 0) > 127 ? 2 : 1
  const items = [
    73, // the ordinary signature
    ...Array.from(tags?.joins ?? '', () => 32),
    // Of each position its tag, T, A, S, B and the index number.
    ...lengths.flatMap((length, at) => [...(at < pins ? [32] : []), length, 33, 60, 33, indexBytes]),
    witnessScriptLength,
  ]
  const sized = (length: number) => encodeLength(length).length + length
  const witness = 2 + encodeLength(items.length).length + sum(items.map(sized))
  const outputs = sum(outputScripts.map(({ length }) => 8 + sized(length)))
  const base = 46 + encodeLength(outputScripts.length).length + outputs + 4
  return Math.ceil((4 * base + witness) / 4)
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0)
