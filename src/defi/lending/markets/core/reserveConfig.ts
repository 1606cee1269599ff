/** Fractions, and caps in whole tokens. */
export type ReserveConfig = Readonly<ReturnType<typeof decodeReserveConfig>>

/** Aave packs a reserve's configuration into one word. */
export function decodeReserveConfig(word: bigint) {
  const field = (start: number, width = 1) => Number(BigInt.asUintN(width, word >> BigInt(start)))
  return {
    ltv: field(0, 16) / 10_000,
    liquidationThreshold: field(16, 16) / 10_000,
    liquidationBonus: Math.max(0, field(32, 16) - 10_000) / 10_000,
    decimals: field(48, 8),
    active: field(56) === 1,
    frozen: field(57) === 1,
    borrowingEnabled: field(58) === 1,
    paused: field(60) === 1,
    borrowCap: field(80, 36),
    supplyCap: field(116, 36),
  }
}

export const canSupply = ({ active, frozen, paused }: ReserveConfig): boolean => active && !frozen && !paused

export const canBorrow = (config: ReserveConfig): boolean => canSupply(config) && config.borrowingEnabled
