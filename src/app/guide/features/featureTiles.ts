// The ways into every feature, for the trade hub and the Everything sheet. A tile shows by itself once its panel is
// wired.

import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import type { IconName } from '#app/ui/icons.ts'

export const TRADE_HUB_GROUPS = ['trade', 'earn', 'move', 'private', 'apps'] as const
type HubGroup = (typeof TRADE_HUB_GROUPS)[number]

interface FeatureTile {
  opens: PlainPanelId
  /** Where it opens that panel filled in, beside the panel's own tile. */
  id?: string
  group: HubGroup
  /** A drawing, or the coin that it is about. */
  icon: IconName
  coin?: string
  tag?: 'new' | 'private' | 'pq' | 'IRONWOOD'
}

export const FEATURE_TILES = [
  { opens: 'discover', group: 'trade', icon: 'terminal' },
  { opens: 'positions', group: 'trade', icon: 'clock' },
  { opens: 'quantus', group: 'trade', icon: 'shield', coin: 'QTC', tag: 'pq' },
  { opens: 'nearkeys', group: 'trade', icon: 'key', coin: 'NEAR', tag: 'pq' },
  { opens: 'pqsend', group: 'trade', icon: 'shield', coin: 'MON', tag: 'pq' },
  { opens: 'pqeth', group: 'trade', icon: 'shield', coin: 'ETH', tag: 'pq' },
  { opens: 'pqbtc', group: 'trade', icon: 'shield', coin: 'BTC', tag: 'pq' },
  { opens: 'pqtransfer', group: 'trade', icon: 'trade', tag: 'pq' },
  { opens: 'algorand', group: 'trade', icon: 'wallet', coin: 'ALGO' },
  { opens: 'starknet', group: 'trade', icon: 'wallet', coin: 'STRK' },
  { opens: 'buyca', group: 'trade', icon: 'scan' },
  { opens: 'swap', id: 'zelvar', group: 'trade', icon: 'ghost' },
  { opens: 'swap', group: 'trade', icon: 'trade' },
  { opens: 'intents', id: 'bitcoin', group: 'trade', icon: 'trade', coin: 'BTC' },
  { opens: 'nearswap', group: 'trade', icon: 'trade', coin: 'NEAR' },
  { opens: 'hyperliquid', group: 'trade', icon: 'terminal' },
  { opens: 'kuru', group: 'trade', icon: 'file' },
  { opens: 'lfjlp', group: 'earn', icon: 'plus' },
  { opens: 'univ4lp', group: 'earn', icon: 'plus' },
  { opens: 'orders', group: 'trade', icon: 'shield' },
  { opens: 'limits', group: 'trade', icon: 'bell' },
  { opens: 'launch', group: 'trade', icon: 'agent' },
  { opens: 'sell', group: 'trade', icon: 'withdraw' },
  { opens: 'loop', group: 'earn', icon: 'loop', tag: 'new' },
  { opens: 'stake', group: 'earn', icon: 'sprout' },
  { opens: 'nearstake', group: 'earn', icon: 'sprout', coin: 'NEAR' },
  { opens: 'stakeexit', group: 'earn', icon: 'key' },
  { opens: 'pendle', group: 'earn', icon: 'clock' },
  { opens: 'solyield', group: 'earn', icon: 'sprout' },
  { opens: 'lend', group: 'earn', icon: 'withdraw' },
  { opens: 'lend2', group: 'earn', icon: 'withdraw' },
  { opens: 'earn', group: 'earn', icon: 'terminal' },
  { opens: 'pay', group: 'move', icon: 'link' },
  { opens: 'intents', group: 'move', icon: 'trade', coin: 'NEAR', tag: 'new' },
  { opens: 'zcash', group: 'private', icon: 'shield', coin: 'ZEC', tag: 'IRONWOOD' },
  { opens: 'monero', group: 'private', icon: 'lock', coin: 'XMR', tag: 'private' },
  { opens: 'dizedoru', group: 'private', icon: 'mask', tag: 'new' },
  { opens: 'bridgein', group: 'move', icon: 'request' },
  { opens: 'buycard', group: 'move', icon: 'card' },
  { opens: 'cashout', group: 'move', icon: 'withdraw' },
  { opens: 'privatemonad', group: 'private', icon: 'lock' },
  { opens: 'confidential', group: 'private', icon: 'eyeOff' },
  { opens: 'tavrisk', group: 'private', icon: 'key' },
  { opens: 'privacy', group: 'private', icon: 'mask' },
  { opens: 'connect', group: 'apps', icon: 'link' },
  { opens: 'monadapps', group: 'apps', icon: 'nfts' },
  { opens: 'browser', group: 'apps', icon: 'explore' },
] as const satisfies readonly FeatureTile[]
