/*
 * Derives an Algorand account's key from the wallet seed in one of two ways and returns it with
 * public key and address. The classic way takes an Ed25519 seed from `edKey` and expands it. The
 * other walks a BIP32-Ed25519 path from `root` through `child`, wiping each node once the next
 * exists. Scalars and nonces are little-endian throughout.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { hmac } from '@noble/hashes/hmac.js'
import { sha256, sha512 } from '@noble/hashes/sha2.js'

import { algorandAddressFromPublicKey } from '#core/chains/algorand/algorandAddress.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { fromLittleEndian, toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'

import { edKey } from './chainKeys.ts'

const { Point } = ed25519
const HARDENED = 0x80000000

export interface AlgorandKey {
  /** The scalar and the nonce half, 32 bytes each. The caller wipes them. */
  extendedSecret: Uint8Array
  publicKey: Uint8Array
  address: string
  /** Only classic keys have one. The caller wipes it. */
  seed?: Uint8Array
}

/** "pera" is how newer wallets derive, "classic" how older ones did. */
export function algorandKey(walletSeed: Uint8Array, type: string, derivation: number): AlgorandKey {
  if (type === 'pera') return peraKey(walletSeed, derivation)
  if (type === 'classic') return classicKey(walletSeed, derivation)
  throw new Error('Unknown Algorand account type')
}

function classicKey(walletSeed: Uint8Array, derivation: number): AlgorandKey {
  const seed = edKey(walletSeed, 'algorandClassic', derivation)
  // The same hash and clamping that Ed25519 applies to a seed itself, so this scalar belongs to
  // the public key below.
  const extendedSecret = clamped(sha512(seed))
  const publicKey = ed25519.getPublicKey(seed)
  return { extendedSecret, publicKey, address: algorandAddressFromPublicKey(publicKey), seed }
}

// BIP32-Ed25519: unlike SLIP-10 it has soft levels. Here the tweaks lose their top 9 bits instead of 32.
interface Node {
  scalar: Uint8Array
  nonce: Uint8Array
  chainCode: Uint8Array
}

/**
 * Walks m/44'/283'/derivation'/0/0. `derivation` has to stay below 2^31, or the index no longer
 * fits its four bytes.
 */
function peraKey(walletSeed: Uint8Array, derivation: number): AlgorandKey {
  let node = root(walletSeed)
  for (const level of [HARDENED + 44, HARDENED + 283, HARDENED + derivation, 0, 0]) {
    const next = child(node, level)
    // Only after `child` has read the parent. The new node shares no memory with it, so wiping
    // leaves `next` intact.
    wipeNode(node)
    node = next
  }
  const publicKey = publicOf(node.scalar)
  const extendedSecret = concatBytes(node.scalar, node.nonce)
  wipeNode(node)
  return { extendedSecret, publicKey, address: algorandAddressFromPublicKey(publicKey) }
}

function root(walletSeed: Uint8Array): Node {
  let digest = sha512(walletSeed)
  // Hashes again until bit 253 is clear. With the clamping, the scalar then starts below 2^254 +
  // 2^253, which leaves 2^253 of room for the tweaks added on the way down.
  while ((digest[31] ?? 0) & 0b0010_0000) digest = hmac(sha512, digest.subarray(0, 32), digest.subarray(32))
  clamped(digest)
  const chainCode = sha256(concatBytes(Uint8Array.of(1), walletSeed))
  return { scalar: digest.slice(0, 32), nonce: digest.slice(32), chainCode }
}

/**
 * A hardened child is computed from the parent's secret halves, a soft one from its public key.
 * The leading byte separates the uses: 0 and 1 for a hardened tweak and chain code, 2 and 3 for
 * soft ones.
 */
function child(parent: Node, index: number): Node {
  const hardened = index >= HARDENED
  const head = hardened ? concatBytes(parent.scalar, parent.nonce) : publicOf(parent.scalar)
  const mac = (kind: number) =>
    hmac(sha512, parent.chainCode, concatBytes(Uint8Array.of(kind), head, toLittleEndian(index, 4)))
  const tweak = mac(hardened ? 0 : 2)
  const chainCode = mac(hardened ? 1 : 3).slice(32)
  const low = fromLittleEndian(tweak.subarray(0, 32)) & (2n ** 247n - 1n)
  // The factor 8 keeps the scalar a multiple of 8, as clamping made it.
  const scalar = fromLittleEndian(parent.scalar) + 8n * low
  // A level adds less than 2^250, so the five levels used here stay within the room that `root`
  // leaves; a much longer path could get this far.
  if (scalar >= 2n ** 255n) throw new Error('Algorand key derivation overflow')
  // Unlike the scalar, the nonce half may wrap around at 2^256.
  const nonce = (fromLittleEndian(parent.nonce) + fromLittleEndian(tweak.subarray(32))) % 2n ** 256n
  wipe(head, tweak)
  return { scalar: toLittleEndian(scalar, 32), nonce: toLittleEndian(nonce, 32), chainCode }
}

function publicOf(scalar: Uint8Array): Uint8Array {
  // The scalar can exceed the group order, and noble's `multiply` takes only 1 up to the order
  // less one. Reducing it gives the same point.
  const factor = fromLittleEndian(scalar) % Point.Fn.ORDER
  if (factor === 0n) throw new Error('Algorand key derivation hit a zero scalar')
  return Point.BASE.multiply(factor).toBytes()
}

/** Ed25519's own rule for the first 32 bytes: a multiple of 8 with its second-highest bit set. */
function clamped(digest: Uint8Array): Uint8Array {
  // Changes the given array in place, which `root` relies on. A first byte of 0xff becomes 0xf8; a
  // last byte of 0xff becomes 0x7f, and 0x00 becomes 0x40.
  digest[0] = (digest[0] ?? 0) & 0b1111_1000
  digest[31] = ((digest[31] ?? 0) & 0b0111_1111) | 0b0100_0000
  return digest
}

function wipeNode({ scalar, nonce, chainCode }: Node): void {
  wipe(scalar, nonce, chainCode)
}
