import type { IconName } from '#app/ui/icons.ts'
import type { PanelId } from '#app/ui/viewId.ts'

/** What the list of everything knows. A feature adds its line, and its title and detail to the texts. */
export const FEATURES = [
  { panel: 'send', icon: 'send', words: 'pay transfer' },
  { panel: 'receive', icon: 'request', words: 'address qr deposit' },
  { panel: 'settings', icon: 'settings', words: 'language theme backup phrase network privacy contacts' },
] as const satisfies readonly { panel: PanelId; icon: IconName; words: string }[]

export type Feature = (typeof FEATURES)[number]
