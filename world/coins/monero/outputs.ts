// Monero's outputs: made for an address from its public keys alone, and found again with its view key.
import { randomBytes } from 'node:crypto'

import { ed25519 } from '@noble/curves/ed25519.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { base58xmr } from '@scure/base'

import { fromLittleEndian, toLittleEndian } from '#lib/bytes/littleEndian.ts'

export const { Point } = ed25519
export type Point = typeof Point.BASE

export interface Output {
  key: Point
  commitment: Point
  /** The key of the transaction that made it, and its place there. */
  txKey: Point
  index: number
  hiddenAmount: bigint
}

/** The generator that amounts are committed to. */
export const H = Point.fromBytes(keccak_256(Point.BASE.toBytes())).clearCofactor()

export const hashToScalar = (...parts: Uint8Array[]): bigint =>
  Point.Fn.create(fromLittleEndian(keccak_256(Buffer.concat(parts))))

const randomScalar = () => hashToScalar(randomBytes(32))
const times = (scalar: bigint) => Point.BASE.multiply(scalar)

export function outputFor(address: string, amount: bigint): Output {
  const { spendKey, viewKey } = publicKeys(address)
  const txSecret = randomScalar()
  const { offset, mask, pad } = sharedSecrets(viewKey.multiply(txSecret), 0)
  return {
    key: times(offset).add(spendKey),
    commitment: times(mask).add(H.multiplyUnsafe(amount)),
    txKey: times(txSecret),
    index: 0,
    hiddenAmount: amount ^ pad,
  }
}

/** It belongs to nobody and only fills rings. */
export function decoy(): Output {
  const key = times(randomScalar())
  return { key, commitment: times(randomScalar()), txKey: key, index: 0, hiddenAmount: 0n }
}

/** Nothing when the output is somebody else's. */
export function amountFor(output: Output, address: string, privateViewKey: string): bigint | undefined {
  const viewSecret = fromLittleEndian(Buffer.from(privateViewKey, 'hex'))
  const { offset, pad } = sharedSecrets(output.txKey.multiply(viewSecret), output.index)
  const isOwn = times(offset).add(publicKeys(address).spendKey).equals(output.key)
  return isOwn ? output.hiddenAmount ^ pad : undefined
}

/** Somebody new. Nobody keeps the spend key. */
export function newAddress(): { address: string; viewKey: string } {
  const viewSecret = randomScalar()
  const body = Buffer.concat([
    Uint8Array.of(18),
    times(randomScalar()).toBytes(),
    times(viewSecret).toBytes(),
  ])
  return {
    address: base58xmr.encode(Buffer.concat([body, keccak_256(body).subarray(0, 4)])),
    viewKey: Buffer.from(toLittleEndian(viewSecret, 32)).toString('hex'),
  }
}

function sharedSecrets(shared: Point, index: number) {
  // A transaction has at most 16 outputs, so the index is one byte.
  const offset = hashToScalar(shared.clearCofactor().toBytes(), Uint8Array.of(index))
  const labelled = (label: string) => Buffer.concat([Buffer.from(label), toLittleEndian(offset, 32)])
  return {
    offset,
    mask: hashToScalar(labelled('commitment_mask')),
    pad: fromLittleEndian(keccak_256(labelled('amount')).subarray(0, 8)),
  }
}

function publicKeys(address: string) {
  const bytes = base58xmr.decode(address)
  const body = bytes.subarray(0, 65)
  if (!Buffer.from(keccak_256(body).subarray(0, 4)).equals(bytes.subarray(65)))
    throw new Error(`${address} is no Monero address.`)
  return { spendKey: Point.fromBytes(bytes.slice(1, 33)), viewKey: Point.fromBytes(bytes.slice(33, 65)) }
}
