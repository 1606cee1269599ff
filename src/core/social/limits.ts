// The page stays within these, and the key ring refuses whatever doesn't.

const MON = 10n ** 18n

/** Monad. */
export const SOCIAL_CHAIN_ID = 143
export const SOCIAL_MAX_FEE_PER_GAS = 10n ** 12n

export const PERSONA_GAS_CAP = 10_000_000n
export const EDITION_GAS_CAP = 600_000n
export const GLISK_GAS_CAP = 3_000_000n
/** More than a plain transfer needs, as the recipient may be a smart account. */
export const WITHDRAW_GAS_CAP = 100_000n

export const GLISK_MAX_VALUE = 250n * MON
export const GLISK_IGNITE_VALUE = MON
/** How many copies a market may be limited to. */
export const GLISK_CAP_MIN = 10
export const GLISK_CAP_MAX = 10_000
export const GLISK_PRESET_COUNT = 3

/** The most parts that one post has. */
export const CHUNK_MAX = 1024

/** An account's personas are numbered from 0. */
export const PERSONA_SLOTS = 16
/** Stands for the account's own key. */
export const WALLET_PERSONA = 100
