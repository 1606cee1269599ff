import { profile } from './profile.ts'

/** While a venue is off, the agent offers no tool for it and reads no positions from it. */
export const HYPERLIQUID_ENABLED: boolean = true
/** Only its stand-in can be signed for: see `HELLOTRADE_SIGNING`. */
export const HELLOTRADE_ENABLED: boolean = profile === 'local'
