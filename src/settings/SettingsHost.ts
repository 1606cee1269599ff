import type { PanelId } from '#app/ui/viewId.ts'

/** What the screen around the settings gives them. */
export interface SettingsHost {
  onClose: () => void
  /** Without it nothing leads there. */
  onOpenApprovals?: (() => void) | undefined
  onOpenPasswords?: (() => void) | undefined
  /** Closes what the settings stand in, before the other shell takes its place. */
  onShell?: ((switchShell: () => void) => void) | undefined
  /** Which features the app has: the settings of others are not shown. */
  has?: ((feature: PanelId) => boolean) | undefined
}
