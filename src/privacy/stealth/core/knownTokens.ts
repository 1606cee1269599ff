import { STEALTH_TOKENS } from '#config/deployment/stealth.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export interface KnownToken {
  readonly address: Hex
  readonly symbol: string
  readonly decimals: number
}

/** By the address in lower case. */
export const KNOWN_TOKENS: ReadonlyMap<string, KnownToken> = new Map(
  STEALTH_TOKENS.map((token) => [token.address.toLowerCase(), token]),
)

export const knownToken = (address: string): KnownToken | undefined => KNOWN_TOKENS.get(address.toLowerCase())
