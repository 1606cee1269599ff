import type { IntentKind } from '#intents/core/intentChains.ts'
import { hasRail, type SwapRailId } from '#privacy/swaps/core/swapRail.ts'

export type BridgeRail = SwapRailId

export interface BridgeSource {
  readonly code: string
  readonly label: string
  readonly coin: Extract<IntentKind, 'bitcoin' | 'near' | 'zcash' | 'litecoin' | 'dogecoin'> | 'monero'
  readonly rails: readonly BridgeRail[]
  readonly decimals: number
  /** How long an order waits for its deposit. */
  readonly deadlineHours: number
}

const MONERO: BridgeSource = {
  code: 'XMR',
  label: 'Monero',
  coin: 'monero',
  rails: ['exolix', 'hop'],
  decimals: 12,
  deadlineHours: 3,
}

export const BRIDGE_SOURCES = [
  {
    code: 'BTC',
    label: 'Bitcoin',
    coin: 'bitcoin',
    rails: ['intents', 'exolix'],
    decimals: 8,
    deadlineHours: 3,
  },
  { code: 'NEAR', label: 'NEAR', coin: 'near', rails: ['intents'], decimals: 24, deadlineHours: 2 },
  { code: 'ZEC', label: 'Zcash', coin: 'zcash', rails: ['intents'], decimals: 8, deadlineHours: 2 },
  MONERO,
  {
    code: 'LTC',
    label: 'Litecoin',
    coin: 'litecoin',
    rails: ['intents', 'exolix'],
    decimals: 8,
    deadlineHours: 2,
  },
  {
    code: 'DOGE',
    label: 'Dogecoin',
    coin: 'dogecoin',
    rails: ['intents', 'exolix'],
    decimals: 8,
    deadlineHours: 2,
  },
] as const satisfies readonly BridgeSource[]

/** Those that come over a rail of this host. */
export const bridgeSources = () => BRIDGE_SOURCES.filter(({ rails }) => rails.some(hasRail))

export const canBringIn = (symbol: string): boolean => bridgeSources().some(({ code }) => code === symbol)

export interface BridgeTarget {
  readonly code: 'MON' | 'USDC' | 'USDT0'
  /** The exchange doesn't deliver it. */
  readonly intentsOnly?: true
}

export const BRIDGE_TARGETS: readonly BridgeTarget[] = [
  { code: 'MON' },
  { code: 'USDC' },
  { code: 'USDT0', intentsOnly: true },
]
