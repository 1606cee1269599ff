import type { IconName } from '#app/ui/icons.ts'
import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import { HELLOTRADE_ENABLED } from '#config/deployment/venueSwitches.ts'

/** Titles and details are in the texts. */
export const FEATURES = [
  { panel: 'send', icon: 'send', words: 'pay transfer' },
  { panel: 'receive', icon: 'request', words: 'address qr deposit' },
  { panel: 'activity', icon: 'clock', words: 'history transactions' },
  { panel: 'nfts', icon: 'nfts', words: 'nft ordinals gallery' },
  { panel: 'stealth', icon: 'mask', words: 'stealth hidden' },
  ...(HELLOTRADE_ENABLED
    ? [{ panel: 'hellotrade', icon: 'terminal', words: 'perpetuals perps futures leverage' } as const]
    : []),
  { panel: 'approvals', icon: 'shield', words: 'allowance revoke approvals' },
  { panel: 'passwords', icon: 'key', words: 'logins vault manager' },
  { panel: 'receipts', icon: 'file', words: 'agent proof' },
  { panel: 'guide', icon: 'info', words: 'help handbook' },
  { panel: 'settings', icon: 'settings', words: 'language theme backup phrase network privacy contacts' },
] as const satisfies readonly { panel: PlainPanelId; icon: IconName; words: string }[]

/** What else a tile is searched by, beside its own texts. */
export const TILE_WORDS: Readonly<Record<string, string>> = { browser: 'browser web dapp' }
