// The account contracts and the Solana vault verify with these values: none of them can change.

/** Every hash, seed and tree node. */
export const NODE_BYTES = 16
export const COUNTER_BYTES = 4
export const MAX_COUNTER = 0xffff_ffff

export const LAYERS = 2
export const TREE_HEIGHT = 9

export const FORS_TREES = 13
export const FORS_HEIGHT = 11

export const WOTS_CHAINS = 43
export const WOTS_STEPS = 7
export const WOTS_DIGIT_SUM = 205

export const C10_SEED_BYTES = 3 * NODE_BYTES
export const C10_MESSAGE_BYTES = 32

/** The randomiser, the FORS secrets and paths, then each layer's chain values, counter and path: 4008. */
export const C10_SIGNATURE_BYTES =
  NODE_BYTES * (1 + FORS_TREES + (FORS_TREES - 1) * FORS_HEIGHT) +
  LAYERS * (NODE_BYTES * (WOTS_CHAINS + TREE_HEIGHT) + COUNTER_BYTES)

export interface C10PublicKey {
  pkSeed: Uint8Array
  pkRoot: Uint8Array
}

export interface C10Keypair extends C10PublicKey {
  skSeed: Uint8Array
  skPrf: Uint8Array
}
