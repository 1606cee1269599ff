/** One finding about a token or pool. Screens and the agent match labels by their exact English wording. */
export interface RiskFlag {
  level: 'good' | 'warn' | 'bad'
  label: string
}

/** Its deepest pool, or its bonding curve while it has none. */
export interface TokenScan {
  chainId: string
  /** As the caller passed it. */
  address: string
  symbol: string
  name: string
  imageUrl: string | null
  priceUsd: number | null
  /** What a market says of a token without a checked price. It is only shown, as unchecked. */
  uncheckedPrice?: number | null
  liquidityUsd: number
  volume24h: number
  fdv: number | null
  marketCap: number | null
  /** In percent. */
  priceChange24h: number | null
  buys24h: number
  sells24h: number
  ageDays: number | null
  /** Their kinds: "twitter", "telegram". */
  socials: readonly string[]
  websites: number
  dexId: string
  flags: readonly RiskFlag[]
}

export const good = (label: string): RiskFlag => ({ level: 'good', label })
export const warn = (label: string): RiskFlag => ({ level: 'warn', label })
export const bad = (label: string): RiskFlag => ({ level: 'bad', label })

export const BRAND_NEW = warn('Brand new (<24h old)')
export const NO_PRESENCE = warn('No socials or website listed')
export const NEVER_SOLD = bad('Bought again and again, never sold (24h)')

/** By then somebody would have sold, if it could be done. */
const MANY_BUYS = 100

export const isNeverSold = ({ buys24h, sells24h }: Pick<TokenScan, 'buys24h' | 'sells24h'>): boolean =>
  buys24h >= MANY_BUYS && sells24h === 0

/** By then a market that was only made to cheat is gone. */
export const isOldMarket = (ageDays: number): boolean => ageDays > 30

/** Rounded, with the device's digit grouping. */
export const wholeNumber = (value: number): string => Math.round(value).toLocaleString()

export function ageInDays(createdAtMs: number | null | undefined, nowMs: number): number | null {
  return typeof createdAtMs === 'number' ? Math.max(0, (nowMs - createdAtMs) / 86_400_000) : null
}
