/** 0.02 XMR. */
const ALWAYS_FINE = 20_000_000_000n
const MOST_PERCENT = 3n

/** The fee above which a light-wallet server must be lying, for what leaves the account with it. In piconero. */
export function mostMoneroFee(total: bigint): bigint {
  const share = (total * MOST_PERCENT) / 100n
  return share > ALWAYS_FINE ? share : ALWAYS_FINE
}
