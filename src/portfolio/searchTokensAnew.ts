/** Explorers know of a transfer some seconds after its block, or a minute. */
const EXPLORERS_LAG_MS = 60_000

let wantedAt = -Infinity

/** Loads look for unlisted tokens now and once more in a minute. */
export function searchTokensAnew(): void {
  wantedAt = Date.now()
}

/** A search that ended before this time may have missed something. */
export const tokenSearchDueSince = (): number => wantedAt + EXPLORERS_LAG_MS
