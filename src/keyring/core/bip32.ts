import { secp256k1 } from '@noble/curves/secp256k1.js'
import { hmac } from '@noble/hashes/hmac.js'
import { sha512 } from '@noble/hashes/sha2.js'

import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

// Only private derivation, and a public key only where a soft level needs one: an unlock derives hundreds of keys,
// and the public keys are nearly all of the work.

export interface Bip32Node {
  key: Uint8Array
  chainCode: Uint8Array
}

const HARDENED = 0x80000000
const { Fn } = secp256k1.Point

export function bip32Master(seed: Uint8Array): Bip32Node {
  return split(hmac(sha512, utf8ToBytes('Bitcoin seed'), seed))
}

/** `path` is relative to the node, such as "44'/60'/0'/0". Nodes on the way are wiped. */
export function bip32Derive(from: Bip32Node, path: string): Bip32Node {
  let node = from
  for (const level of path.split('/')) {
    const [, digits, mark] = /^(\d+)('?)$/.exec(level) ?? []
    if (digits === undefined || Number(digits) >= HARDENED)
      throw new RangeError(`No such derivation level: ${level}`)
    const child = mark ? hardenedChild(node, Number(digits)) : bip32Children(node)(Number(digits))
    if (node !== from) wipe(node.key, node.chainCode)
    node = child
  }
  return node
}

/** Derives many soft children of one node for the price of one public key. */
export function bip32Children(parent: Bip32Node): (index: number) => Bip32Node {
  const publicKey = secp256k1.getPublicKey(parent.key, true)
  return (index) => child(parent, publicKey, index)
}

function hardenedChild(parent: Bip32Node, index: number): Bip32Node {
  const prefixed = concatBytes(Uint8Array.of(0), parent.key)
  try {
    return child(parent, prefixed, index + HARDENED)
  } finally {
    wipe(prefixed)
  }
}

function child(parent: Bip32Node, head: Uint8Array, index: number): Bip32Node {
  const data = concatBytes(head, toBigEndian(index, 4))
  const tweak = split(hmac(sha512, parent.chainCode, data))
  const offset = fromBigEndian(tweak.key)
  const key = Fn.create(offset + fromBigEndian(parent.key))
  wipe(data, tweak.key)
  // The standard skips such a number; it comes up once in 2^127.
  if (offset >= Fn.ORDER || key === 0n) throw new Error('This derivation number has no key')
  return { key: Fn.toBytes(key), chainCode: tweak.chainCode }
}

function split(digest: Uint8Array): Bip32Node {
  const node = { key: digest.slice(0, 32), chainCode: digest.slice(32) }
  wipe(digest)
  return node
}

/** The private key at a path below a seed. The caller wipes it; everything on the way is wiped here. */
export function bip32Key(seed: Uint8Array, path: string): Uint8Array {
  const master = bip32Master(seed)
  try {
    const { key, chainCode } = bip32Derive(master, path)
    wipe(chainCode)
    return key
  } finally {
    wipe(master.key, master.chainCode)
  }
}
