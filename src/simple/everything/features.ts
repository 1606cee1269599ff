import { TRADE_HUB_GROUPS } from '#app/guide/features/featureTiles.ts'
import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import type { IconName } from '#app/ui/icons.ts'
import { HELLOTRADE_ENABLED } from '#config/deployment/venueSwitches.ts'

/** The headings, in their order. */
export const GROUPS = ['daily', 'wallet', ...TRADE_HUB_GROUPS, 'pq'] as const
export type Group = (typeof GROUPS)[number]

/** What most people come for, in this order, whatever group it is in elsewhere. */
export const DAILY: readonly string[] = ['send', 'receive', 'swap', 'buycard', 'cashout', 'pay', 'activity']

/** Their details are in the texts. */
export const FEATURES = [
  { panel: 'send', group: 'daily', icon: 'send', words: 'pay transfer' },
  { panel: 'receive', group: 'daily', icon: 'request', words: 'address qr deposit' },
  { panel: 'activity', group: 'daily', icon: 'clock', words: 'history transactions' },
  {
    panel: 'settings',
    group: 'wallet',
    icon: 'settings',
    words: 'language theme backup phrase network privacy contacts',
  },
  { panel: 'nfts', group: 'wallet', icon: 'nfts', words: 'nft ordinals gallery' },
  { panel: 'passwords', group: 'wallet', icon: 'key', words: 'logins vault manager' },
  { panel: 'approvals', group: 'wallet', icon: 'shield', words: 'allowance revoke approvals' },
  { panel: 'receipts', group: 'wallet', icon: 'file', words: 'agent proof' },
  { panel: 'guide', group: 'wallet', icon: 'info', words: 'help handbook' },
  { panel: 'stealth', group: 'private', icon: 'mask', words: 'stealth hidden' },
  ...(HELLOTRADE_ENABLED
    ? [
        {
          panel: 'hellotrade',
          group: 'trade',
          icon: 'terminal',
          words: 'perpetuals perps futures leverage',
        } as const,
      ]
    : []),
] as const satisfies readonly { panel: PlainPanelId; group: Group; icon: IconName; words: string }[]

/** What else a tile is searched by, beside its own texts. */
export const TILE_WORDS: Readonly<Record<string, string>> = { browser: 'browser web dapp' }
