// A search tries every locktime under one nonce, then goes on to the next nonce.

/** Nonces start at 1 and stay below the sequence numbers that mean something. */
export const SEARCH_MAX_NONCE = 2_147_483_645

/** From here on a locktime is a moment in Unix seconds. All that are tried lie in the past. */
export const SEARCH_LOCKTIME_BASE = 500_000_000
export const SEARCH_LOCKTIME_SPAN = 2 ** 29

/** How many locktimes the key ring checks in one call. */
export const MAX_CHECKED_CANDIDATES = 65_536
