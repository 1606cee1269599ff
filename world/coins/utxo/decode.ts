/*
 * Turns raw transaction hex into the ids, spent outputs and new outputs that a ledger needs, and
 * supplies a check of each input's signature. The check runs later, because it needs the outputs
 * being spent, which the transaction itself only points to. It picks its method by the form of the
 * spent script.
 */
import { schnorr } from '@noble/curves/secp256k1.js'
import { script as scripts, Transaction } from 'bitcoinjs-lib'

import { toKey, type Coin } from './coin.ts'
import { interpretScript } from './interpretScript.ts'
import { isKeySigned } from './isKeySigned.ts'
import { decodeZcash } from './zcash.ts'

export interface Output {
  value: bigint
  /** As hex. */
  script: string
}

export interface Decoded {
  txid: string
  hex: string
  size: number
  /**
   * Ids in the usual display order, the reverse of the bytes in the transaction, so they can be
   * compared with txid.
   */
  spends: readonly { txid: string; vout: number }[]
  outputs: readonly Output[]
  /** The last block that may hold it. */
  expiry?: number
  /** Whether the input may spend what it spends; nothing for scripts that can't be judged here. */
  isSigned: (place: number, spent: readonly Output[]) => boolean | undefined
}

/**
 * Zcash has its own transaction format, so it branches off before the Bitcoin parser, which throws
 * on hex it can't read.
 */
export function decode(coin: Coin, hex: string): Decoded {
  if (coin.id === 'zcash') return decodeZcash(hex)
  const transaction = Transaction.fromHex(hex)
  return {
    txid: transaction.getId(),
    hex,
    size: transaction.virtualSize(),
    spends: transaction.ins.map(({ hash, index }) => ({
      txid: Buffer.from(hash).reverse().toString('hex'),
      vout: index,
    })),
    outputs: transaction.outs.map(({ value, script }) => ({
      value: BigInt(value),
      script: Buffer.from(script).toString('hex'),
    })),
    // The spent outputs must be in the order of the inputs, since place indexes both.
    isSigned: (place, spent) => {
      const output = spent[place]
      // Scripts, and outputs that anybody may spend.
      if (output && coin.segwit && /^(?:0020|51024e73$)/.test(output.script))
        return interpretScript(hex, place, output)
      return isSigned(coin, transaction, place, spent)
    },
  }
}

/**
 * False means the signature fails or is missing; undefined means the script is of a kind not
 * judged here. Callers must keep the two apart.
 */
function isSigned(
  coin: Coin,
  transaction: Transaction,
  place: number,
  spent: readonly Output[],
): boolean | undefined {
  const { script = '', value = 0n } = spent[place] ?? {}
  const input = transaction.ins[place]
  if (!input) return false
  const bytes = (hex: string) => new Uint8Array(Buffer.from(hex, 'hex'))
  if (script.startsWith('5120')) {
    const [signature, ...rest] = input.witness
    // Spending by a script of the tree is not known here.
    if (rest.length > 0) return undefined
    // The taproot digest covers the scripts and values of all spent outputs, so one wrong entry
    // breaks the signature of every such input.
    const all = spent.map((one) => bytes(one.script))
    const values = spent.map((one) => one.value)
    // A signature of 64 bytes means the default type 0; with 65 bytes the last one is the type and
    // is cut off before verifying.
    const type = signature?.length === 65 ? (signature[64] ?? 0) : 0
    const digest = transaction.hashForWitnessV1(place, all, values, type)
    return signature !== undefined && schnorr.verify(signature.slice(0, 64), digest, bytes(script.slice(4)))
  }
  const isWitness = script.startsWith('0014')
  if (!isWitness && !script.startsWith('76a914')) return undefined
  // Signature and key come in this order from the witness, or from the pushes of the input script
  // in the older form.
  const [signed, key] = (isWitness ? input.witness : (scripts.decompile(input.script) ?? [])) as Uint8Array[]
  const hash = isWitness ? script.slice(4) : script.slice(6, 46)
  const type = signed?.at(-1) ?? 0
  // Segwit signs over the old key script built from the same hash, so both forms share this line.
  const locking = bytes(toKey(hash))
  // Bitcoin Cash took over the digest of segwit for all its coins.
  const digest =
    isWitness || coin.cash
      ? transaction.hashForWitnessV0(place, locking, value, type)
      : transaction.hashForSignature(place, locking, type)
  // Bitcoin Cash signatures must carry the 0x40 bit: type 0x41 passes, 0x01 is refused.
  if (coin.cash && (type & 0x40) === 0) return false
  return signed !== undefined && key !== undefined && isKeySigned(hash, key, signed, digest)
}
