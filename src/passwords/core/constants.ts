// Sizes of the vault's formats. All of them are on chain: changing one cuts people off from their passwords.

export const ROOT_BYTES = 32
export const MAX_VAULT_INDEX = 0x7fffffff
/** The version byte of every layout. */
export const LAYOUT_VERSION = 1

export const NONCE = 24
export const AEAD_TAG = 16
export const X25519_BYTES = 32
/** An ML-KEM-1024 public key, and its ciphertext. */
export const KEM_BYTES = 1568
/** ML-DSA-87, then Ed25519. */
export const SIGNATURE_BYTES = 4691

/** The bucket contract's limit for one payload. */
export const MAX_PAYLOAD = 16_640
/** Payloads in one transaction or relay request, and so the parts of one record. */
export const MAX_POST_ITEMS = 6

export const CARD_BYTES = 4265
export const HQC_PUB_BYTES = 2241
const SLH_PUB_BYTES = 32
export const EXTENSION_BYTES = HQC_PUB_BYTES + SLH_PUB_BYTES

export const GRANT_INNER = 12_288
export const GRANT_BYTES = 37 + KEM_BYTES + NONCE + GRANT_INNER + AEAD_TAG
export const GRANT2_INNER = 10_240
export const GRANT2_BYTES = 37 + 6001 + NONCE + GRANT2_INNER + AEAD_TAG

if (GRANT_BYTES > MAX_PAYLOAD) throw new Error('grant layout exceeds one envelope')
if (GRANT2_BYTES > MAX_PAYLOAD) throw new Error('grant2 layout exceeds one envelope')
