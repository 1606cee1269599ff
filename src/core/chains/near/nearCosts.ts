export const NEAR_DECIMALS = 24
/** One NEAR. */
export const NEAR_YOCTO = 10n ** 24n
/** One Tgas. */
export const TERA_GAS = 10n ** 12n

/** The least first deposit with which the wallet creates an implicit account: 0.1 NEAR. */
export const NEAR_MIN_ACCOUNT_YOCTO = NEAR_YOCTO / 10n
export const NEAR_TRANSFER_GAS = 450_000_000_000n
export const NEAR_FT_TRANSFER_GAS = 30n * TERA_GAS
/** Charged on top when the ML-DSA-65 key signs. */
export const NEAR_MLDSA_SIGNATURE_GAS = 100_000_000_000n
/** Yocto per gas: the floor of the price at which gas is prepaid. */
export const NEAR_RESERVE_PRICE_FALLBACK = 1_000_000_000n
export const NEAR_STORAGE_BYTE_YOCTO = 10n ** 19n
/** The usual registration deposit of a token: 0.00125 NEAR. */
export const NEAR_STORAGE_MIN_FALLBACK = 1_250_000_000_000_000_000_000n

/** The most that a function call costs its signer up front. Unused gas is refunded. */
export function nearUpfrontYocto(gas: bigint, deposit: bigint, gasPrice: bigint): bigint {
  return deposit + (gas + TERA_GAS) * gasPrice
}
