/** While a venue is off, the agent offers no tool for it and reads no positions from it. */
export const HYPERLIQUID_ENABLED: boolean = true
export const HELLOTRADE_ENABLED: boolean = false
