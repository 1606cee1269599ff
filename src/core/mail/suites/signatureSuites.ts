// Hybrid signatures: Ed25519 (RFC 8032) with ML-DSA-87 (FIPS 204) and, in suite 2, SLH-DSA-SHA2-128s (FIPS 205). Every
// part signs the same message and all must verify, so a forger has to break each of them.

import { ed25519 } from '@noble/curves/ed25519.js'
import { ml_dsa87 } from '@noble/post-quantum/ml-dsa.js'
import { slh_dsa_sha2_128s } from '@noble/post-quantum/slh-dsa.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { attempt } from '#lib/attempt.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** A public or a secret key. The Ed25519 half has 32 bytes. */
export interface HybridKey {
  /**
   * The post-quantum keys joined in suite order. In suite 2 the SLH-DSA key starts at 2592 in a
   * public key and at 4896 in a secret key.
   */
  readonly pq: Uint8Array
  readonly ed: Uint8Array
}

/**
 * `random` feeds the post-quantum parts; Ed25519 signing is deterministic and draws nothing.
 */
type Sign = (secretKey: HybridKey, message: Uint8Array, random: RandomBytes) => Uint8Array
/** Never throws. */
type Verify = (publicKey: HybridKey, message: Uint8Array, signature: Uint8Array) => boolean

/**
 * The byte counts are those of the joined parts: key sizes leave out the 32 bytes of Ed25519,
 * signature and proof sizes include its 64.
 */
export interface SignatureSuite {
  readonly id: number
  readonly name: string
  readonly pqPublicKeyBytes: number
  readonly pqSecretKeyBytes: number
  readonly pqSeedBytes: number
  readonly signatureBytes: number
  readonly proofBytes: number
  readonly keygen: (
    pqSeed: Uint8Array,
    edSecret: Uint8Array,
  ) => { publicKey: HybridKey; secretKey: HybridKey }
  readonly sign: Sign
  readonly verify: Verify
  /** A shorter signature where the suite has one, for a bundle's self-signature. */
  readonly prove: Sign
  /**
   * In suite 1 this is `verify` itself. In suite 2 the parts and the signed text both differ, so a
   * proof does not pass as a signature.
   */
  readonly verifyProof: Verify
}

/**
 * Joined keys and signatures are cut at these lengths, so they must equal what the library
 * returns.
 */
const ML_DSA = { publicKey: 2592, secretKey: 4896, seed: 32, signature: 4627 }
const SLH_DSA = { publicKey: 32, secretKey: 64, seed: 48, signature: 7856 }
const ED_SIGNATURE_BYTES = 64
/**
 * `prove` and `verifyProof` must put the same prefix before the message; changing it invalidates
 * existing proofs.
 */
const SIG_PROOF_PREFIX = 'zelvar/sig/2/proof:'

/** Proves nothing; the suite policy refuses it. */
export const SIG_NONE: SignatureSuite = {
  id: 0,
  name: 'none',
  pqPublicKeyBytes: 0,
  pqSecretKeyBytes: 0,
  pqSeedBytes: 0,
  signatureBytes: 0,
  proofBytes: 0,
  // With no pairs the `pq` halves are empty, but the Ed25519 half is still a real key pair.
  keygen: (_, edSecret) => withEd25519([], edSecret),
  sign: () => new Uint8Array(),
  verify: (_key, _message, signature) => signature.length === 0,
  prove: () => new Uint8Array(),
  verifyProof: (_key, _message, proof) => proof.length === 0,
}

const signSuite1: Sign = ({ pq, ed }, message, random) =>
  concatBytes(signMlDsa(pq, message, random), ed25519.sign(message, ed))

/**
 * Passes `key.pq` uncut, so a suite 2 key, 32 bytes longer, is refused and not used for its ML-DSA
 * part.
 */
const verifySuite1: Verify = (key, message, signature) =>
  verifyParts(key, message, signature, [[ml_dsa87, ML_DSA.signature, key.pq]])

export const SIG_MLDSA87_ED25519: SignatureSuite = {
  id: 1,
  name: 'ml-dsa-87+ed25519',
  pqPublicKeyBytes: ML_DSA.publicKey,
  pqSecretKeyBytes: ML_DSA.secretKey,
  pqSeedBytes: ML_DSA.seed,
  signatureBytes: ML_DSA.signature + ED_SIGNATURE_BYTES,
  proofBytes: ML_DSA.signature + ED_SIGNATURE_BYTES,
  keygen: (pqSeed, edSecret) => withEd25519([ml_dsa87.keygen(pqSeed)], edSecret),
  sign: signSuite1,
  verify: verifySuite1,
  prove: signSuite1,
  verifyProof: verifySuite1,
}

/**
 * Sizes by sum: public key 2592 + 32 = 2624, secret key 4896 + 64 = 4960, seed 32 + 48 = 80,
 * signature 4627 + 7856 + 64 = 12547, proof 7856 + 64 = 7920.
 */
export const SIG_MLDSA87_SLHDSA_ED25519: SignatureSuite = {
  id: 2,
  name: 'ml-dsa-87+slh-dsa-sha2-128s+ed25519',
  pqPublicKeyBytes: ML_DSA.publicKey + SLH_DSA.publicKey,
  pqSecretKeyBytes: ML_DSA.secretKey + SLH_DSA.secretKey,
  pqSeedBytes: ML_DSA.seed + SLH_DSA.seed,
  signatureBytes: ML_DSA.signature + SLH_DSA.signature + ED_SIGNATURE_BYTES,
  proofBytes: SLH_DSA.signature + ED_SIGNATURE_BYTES,
  keygen(pqSeed, edSecret) {
    // `subarray` clamps and does not throw: a 32-byte seed would fill the ML-DSA slice and leave
    // SLH-DSA an empty one.
    if (pqSeed.length !== ML_DSA.seed + SLH_DSA.seed)
      throw new Error('suite 2 needs an 80-byte post-quantum seed')
    const lattice = ml_dsa87.keygen(pqSeed.subarray(0, ML_DSA.seed))
    return withEd25519([lattice, slh_dsa_sha2_128s.keygen(pqSeed.subarray(ML_DSA.seed))], edSecret)
  },
  sign({ pq, ed }, message, random) {
    // Going first, the length check in `signSlhDsa` refuses a suite 1 key before ML-DSA signs with
    // it. It also fixes the order of draws: 16 random bytes, then 32.
    const hashBased = signSlhDsa(pq, message, random)
    return concatBytes(signMlDsa(pq, message, random), hashBased, ed25519.sign(message, ed))
  },
  // Surplus bytes in `key.pq` end up in the second slice, whose length is then wrong for SLH-DSA.
  verify: (key, message, signature) =>
    verifyParts(key, message, signature, [
      [ml_dsa87, ML_DSA.signature, key.pq.subarray(0, ML_DSA.publicKey)],
      [slh_dsa_sha2_128s, SLH_DSA.signature, key.pq.subarray(ML_DSA.publicKey)],
    ]),
  prove: ({ pq, ed }, message, random) =>
    concatBytes(signSlhDsa(pq, proofText(message), random), ed25519.sign(proofText(message), ed)),
  verifyProof: (key, message, proof) =>
    verifyParts(key, proofText(message), proof, [
      [slh_dsa_sha2_128s, SLH_DSA.signature, key.pq.subarray(ML_DSA.publicKey)],
    ]),
}

export function sigSuiteById(id: number): SignatureSuite {
  // Id 0 resolves to `SIG_NONE` and does not throw; its refusal comes from the suite policy, not
  // from this lookup.
  const suite = [SIG_NONE, SIG_MLDSA87_ED25519, SIG_MLDSA87_SLHDSA_ED25519].find((one) => one.id === id)
  if (!suite) throw new Error(`unsupported signature suite id ${id}`)
  return suite
}

function withEd25519(
  pairs: readonly { publicKey: Uint8Array; secretKey: Uint8Array }[],
  edSecret: Uint8Array,
) {
  const secrets = pairs.map((pair) => pair.secretKey)
  // `Uint8Array.from` copies, so wiping `edSecret` later does not zero the returned key.
  const secretKey = { pq: concatBytes(...secrets), ed: Uint8Array.from(edSecret) }
  // Has to follow the join, which still reads these separate keys.
  wipe(...secrets)
  const pq = concatBytes(...pairs.map((pair) => pair.publicKey))
  return { publicKey: { pq, ed: ed25519.getPublicKey(edSecret) }, secretKey }
}

function signMlDsa(pqSecret: Uint8Array, message: Uint8Array, random: RandomBytes): Uint8Array {
  // The cut serves both suites: in suite 1 it is the whole half, in suite 2 it leaves off the last
  // 64 bytes.
  return ml_dsa87.sign(message, pqSecret.subarray(0, ML_DSA.secretKey), { extraEntropy: random(32) })
}

function signSlhDsa(pqSecret: Uint8Array, message: Uint8Array, random: RandomBytes): Uint8Array {
  // A suite 1 key ends at 4896, where the slice below begins, and would leave it empty.
  if (pqSecret.length !== ML_DSA.secretKey + SLH_DSA.secretKey) throw new Error('not a suite 2 signing key')
  return slh_dsa_sha2_128s.sign(message, pqSecret.subarray(ML_DSA.secretKey), { extraEntropy: random(16) })
}

function proofText(message: Uint8Array): Uint8Array {
  return concatBytes(utf8ToBytes(SIG_PROOF_PREFIX), message)
}

type Part = readonly [
  scheme: { verify(signature: Uint8Array, message: Uint8Array, publicKey: Uint8Array): boolean },
  signatureBytes: number,
  publicKey: Uint8Array,
]

/** The signature is the post-quantum parts in order, then Ed25519. The schemes refuse keys of a wrong length. */
function verifyParts(
  key: HybridKey,
  message: Uint8Array,
  signature: Uint8Array,
  pqParts: readonly Part[],
): boolean {
  const parts: readonly Part[] = [...pqParts, [strictEd25519, ED_SIGNATURE_BYTES, key.ed]]
  // Refuses missing and trailing bytes up front; with the exact total, each read below fits.
  if (signature.length !== parts.reduce((sum, [, length]) => sum + length, 0)) return false
  const reader = new ByteReader(signature, 'big')
  // `every` goes in order and stops at the first failure, so the shared reader hands each part its
  // own slice. A scheme that throws counts as a failed part.
  return parts.every(([scheme, length, publicKey]) =>
    attempt(() => scheme.verify(reader.bytes(length), message, publicKey)),
  )
}

/** The library's default (ZIP-215) also takes encodings that RFC 8032 refuses. */
const strictEd25519: Part[0] = {
  verify: (signature, message, publicKey) => ed25519.verify(signature, message, publicKey, { zip215: false }),
}
