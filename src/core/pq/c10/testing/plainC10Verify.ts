/*
 * Recomputes the root that a signature leads to and compares it with the key's. A digest of key,
 * randomiser and message picks the leaves; the FORS secrets are hashed up to their roots, and
 * those into one value. Two layers of one-time keys then carry that value up to the top root.
 * Fields are read at fixed offsets, so the steps share no read position.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, concatBytes } from '@noble/hashes/utils.js'

// A second verifier, written from the scheme's description without a look at the signer. It shares
// no code and no constant with it, on purpose: a mistake made on both sides would cancel out.

type Address = [layer: number, tree: number, type: number, pair: number, step: number, at: number]

const zeros = (length: number) => new Uint8Array(length)
/**
 * `of` keeps the low eight bits of each item: 24576 gives 0, 0, 96, 0.
 */
const u32 = (value: number) => Uint8Array.of(value >>> 24, value >>> 16, value >>> 8, value)

/** `count` bits of a 32-byte value, starting `offset` bits from its most significant one. */
function bits(value: Uint8Array, offset: number, count: number): number {
  // For offset 132 and count 11 the shift is 113, which puts bit 142 last; asUintN then drops what
  // lies above the 11 bits.
  const shifted = BigInt(`0x${bytesToHex(value)}`) >> BigInt(256 - offset - count)
  return Number(BigInt.asUintN(count, shifted))
}

export function plainC10Verify(
  { pkSeed, pkRoot }: { pkSeed: Uint8Array; pkRoot: Uint8Array },
  message: Uint8Array,
  signature: Uint8Array,
): boolean {
  if (signature.length !== 4008 || message.length !== 32) return false

  const cell = (offset: number) => signature.subarray(offset, offset + 16)
  // The seed and 48 zeros fill one 64-byte block; the address after them takes 22 bytes.
  const fullHash = ([layer, tree, type, ...words]: Address, ...inputs: Uint8Array[]) => {
    const address = [Uint8Array.of(layer, 0, 0, 0, 0), u32(tree), Uint8Array.of(type)]
    return sha256(concatBytes(pkSeed, zeros(48), ...address, ...words.map(u32), ...inputs))
  }
  const hash = (address: Address, ...inputs: Uint8Array[]) => fullHash(address, ...inputs).subarray(0, 16)

  function climb(
    leaf: Uint8Array,
    index: number,
    path: { offset: number; length: number },
    addressOf: (height: number, index: number) => Address,
  ): Uint8Array {
    let node = leaf
    for (let height = 0; height < path.length; height++) {
      const sibling = cell(path.offset + 16 * height)
      // An odd index at this height means that the node is a right child, so its sibling goes
      // first.
      const children = (index >> height) % 2 === 1 ? [sibling, node] : [node, sibling]
      node = hash(addressOf(height + 1, index >> (height + 1)), ...children)
    }
    return node
  }

  const padded = [pkSeed, pkRoot, cell(0)].flatMap((value) => [value, zeros(16)])
  const digest = sha256(concatBytes(...padded, message, zeros(32).fill(0xff)))
  // Tree 12 has its leaf number at bit 12 * 11 = 132. It must be 0, because the signature holds no
  // path for that tree.
  if (bits(digest, 132, 11) !== 0) return false
  const forsTree = bits(digest, 143, 9)
  const forsPair = bits(digest, 152, 9)

  const forsAddress = (height: number, at: number): Address => [0, forsTree, 3, forsPair, height, at]
  const roots = Array.from({ length: 13 }, (_, t) => {
    // Leaves are numbered across all trees: leaf 5 of tree 3 is 6149. Eleven halvings give 3, so
    // the roots are numbered by tree.
    const absolute = t * 2048 + bits(digest, 11 * t, 11)
    const leaf = hash(forsAddress(0, absolute), cell(16 + 16 * t))
    // Paths start after the randomiser and 13 secrets, at 224, and take 11 * 16 = 176 bytes. The
    // last tree climbs no step, so its leaf serves as its root.
    return climb(leaf, absolute, { offset: 224 + 176 * t, length: t < 12 ? 11 : 0 }, forsAddress)
  })
  let signed: Uint8Array = hash([0, forsTree, 4, forsPair, 0, 0], ...roots)

  // The first layer starts where the paths end, 224 + 12 * 176 = 2336, and takes 836 bytes; the
  // second ends at 4008. Its key pair is the number of the bottom tree.
  for (const [layer, tree, pair, offset] of [
    [0, forsTree, forsPair, 2336],
    [1, 0, forsTree, 3172],
  ] as const) {
    const counter = signature.subarray(offset + 688, offset + 692)
    // The digits take 43 * 3 = 129 bits, one more than a 16-byte node holds, so the full hash is
    // needed.
    const digitSource = fullHash([layer, tree, 0, pair, 0, 0], signed, counter)
    const digits = Array.from({ length: 43 }, (_, chain) => bits(digitSource, 3 * chain, 3))
    if (digits.reduce((sum, digit) => sum + digit) !== 205) return false

    const ends = digits.map((digit, chain) => {
      let value = cell(offset + 16 * chain)
      // The signer stopped at the digit, so the rest of the chain is walked here: digit 5 takes
      // steps 5 and 6, digit 7 none.
      for (let step = digit; step < 7; step++) value = hash([layer, tree, 0, pair, chain, step], value)
      return value
    })
    const leaf = hash([layer, tree, 1, pair, 0, 0], ...ends)
    const path = { offset: offset + 692, length: 9 }
    // The root of this tree is what the next layer signs.
    signed = climb(leaf, pair, path, (height, at) => [layer, tree, 2, 0, height, at])
  }
  return bytesToHex(signed) === bytesToHex(pkRoot)
}
