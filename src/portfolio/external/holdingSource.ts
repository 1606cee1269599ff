import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { MajorCoinQuotes } from '#portfolio/market/majorCoins.ts'

/** A row before the major coins' prices are in. */
export interface DraftHolding extends Omit<ExternalHolding, 'usd' | 'change24h'> {
  /** Where the source knows the value itself. */
  usd?: number | null
  /** One unit is worth `rate` of this major coin. */
  pricedAs?: { ticker: string; rate: number }
}

export interface Reading {
  readonly rows: readonly DraftHolding[]
  readonly failedList?: ExternalHolding['src']
  /** Holding keys. */
  readonly failedRows?: readonly string[]
  /** Coins on whose networks some known tokens couldn't be read. */
  readonly unreadBeside?: readonly string[]
}

export interface HoldingSource {
  readonly read: () => Promise<Reading>
  /** Stands in when `read` throws or runs out of time. */
  readonly fallback: Reading
  readonly limitMs?: number
}

export interface SourceContext {
  readonly account: WalletAccount
  readonly keyring: Pick<KeyringCalls, 'getMoneroViewCredentials' | 'quantusAccountInfo'>
  readonly moneroLws: string
  readonly quotes: Promise<MajorCoinQuotes>
  /** Without these, each client asks its own service. */
  readonly fetch?: Fetch | undefined
  readonly midnightUrl?: string | undefined
}

/** None for an account without an address on their chain. `coins` are those of their networks, where all tokens are known. */
export function tokenSource(
  src: NonNullable<ExternalHolding['src']>,
  address: string,
  read: () => Promise<Reading>,
  coins: readonly string[] = [],
): HoldingSource[] {
  if (!address) return []
  const labelled = ({ rows, ...failures }: Reading) => ({
    ...failures,
    rows: rows.map((row) => ({ ...row, src })),
  })
  return [{ read: () => read().then(labelled), fallback: { rows: [], failedList: src, unreadBeside: coins } }]
}

export function unreadCoin(symbol: string, name: string): DraftHolding {
  return { symbol, name, amount: null, note: 'receive-ready', pricedAs: { ticker: symbol, rate: 1 } }
}

export function readCoin(
  symbol: string,
  name: string,
  { amount, raw }: { amount: number; raw: bigint },
): DraftHolding {
  return { symbol, name, amount, raw, pricedAs: { ticker: symbol, rate: 1 } }
}
