import { blake2b } from '@noble/hashes/blake2.js'

import type { Decoded, Output } from './decode.ts'
import { isKeySigned } from './isKeySigned.ts'

interface Input {
  /** The id as it stands in the bytes, and the place: 36 bytes. */
  outpoint: Buffer
  script: Buffer
  sequence: Buffer
}

/** Version 5 transactions without shielded parts; their ids and digests are trees of hashes (ZIP 244). */
export function decodeZcash(hex: string): Decoded {
  const bytes = Buffer.from(hex, 'hex')
  let at = 0
  const take = (length: number) => bytes.subarray(at, (at += length))
  const count = () => {
    const first = take(1).readUInt8()
    return first < 253 ? first : take(2).readUInt16LE()
  }
  const header = take(20)
  if (header.readUInt32LE() !== 0x80000005) throw new Error('not a version 5 transaction')
  const inputs = Array.from({ length: count() }, (): Input => {
    const outpoint = take(36)
    return { outpoint, script: take(count()), sequence: take(4) }
  })
  const outputs = Array.from({ length: count() }, (): Output => {
    const value = take(8).readBigUInt64LE()
    return { value, script: take(count()).toString('hex') }
  })
  if (!take(3).equals(Buffer.alloc(3))) throw new Error('has shielded parts')

  const branch = header.subarray(8, 12)
  const written = Buffer.concat(outputs.map(writeOutput))
  const outpoints = hash('ZTxIdPrevoutHash', ...inputs.map((one) => one.outpoint))
  const sequences = hash('ZTxIdSequencHash', ...inputs.map((one) => one.sequence))
  const paid = hash('ZTxIdOutputsHash', written)
  const root = (transparent: Uint8Array) =>
    hash(
      Buffer.concat([Buffer.from('ZcashTxHash_'), branch]),
      hash('ZTxIdHeadersHash', header),
      transparent,
      hash('ZTxIdSaplingHash'),
      hash('ZTxIdOrchardHash'),
    )

  return {
    txid: Buffer.from(root(hash('ZTxIdTranspaHash', outpoints, sequences, paid)))
      .reverse()
      .toString('hex'),
    hex,
    size: bytes.length,
    expiry: header.readUInt32LE(16),
    spends: inputs.map(({ outpoint }) => ({
      txid: Buffer.from(outpoint.subarray(0, 32)).reverse().toString('hex'),
      vout: outpoint.readUInt32LE(32),
    })),
    outputs,
    isSigned: (place, spent) => {
      const [input, coin] = [inputs[place], spent[place]]
      if (!input || !coin?.script.startsWith('76a914')) return undefined
      const [signed, key] = pushes(input.script)
      const digest = root(
        hash(
          'ZTxIdTranspaHash',
          Uint8Array.of(signed?.at(-1) ?? 0),
          outpoints,
          hash('ZTxTrAmountsHash', ...spent.map(({ value }) => amount(value))),
          hash('ZTxTrScriptsHash', ...spent.map(({ script }) => sized(script))),
          sequences,
          paid,
          hash('Zcash___TxInHash', input.outpoint, amount(coin.value), sized(coin.script), input.sequence),
        ),
      )
      return signed && key && isKeySigned(coin.script.slice(6, 46), key, signed, digest)
    },
  }
}

function hash(label: string | Uint8Array, ...parts: readonly Uint8Array[]): Uint8Array {
  const personalization = typeof label === 'string' ? new Uint8Array(Buffer.from(label)) : label
  return blake2b(new Uint8Array(Buffer.concat(parts)), { dkLen: 32, personalization })
}

function amount(value: bigint): Buffer {
  const bytes = Buffer.alloc(8)
  bytes.writeBigUInt64LE(value)
  return bytes
}

const sized = (script: string) =>
  Buffer.from((script.length / 2).toString(16).padStart(2, '0') + script, 'hex')

const writeOutput = ({ value, script }: Output) => Buffer.concat([amount(value), sized(script)])

/** What a short script puts on the stack. */
function pushes(script: Buffer): Uint8Array[] {
  const found: Uint8Array[] = []
  for (let at = 0; at < script.length;) {
    const length = script.readUInt8(at)
    found.push(new Uint8Array(script.subarray(at + 1, at + 1 + length)))
    at += 1 + length
  }
  return found
}
