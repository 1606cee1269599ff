import type { PanelId } from '#app/ui/viewId.ts'

import type { PageId } from './pages.tsx'

/** What the screen around the settings gives them. */
export interface SettingsHost {
  onClose: () => void
  /** Without it nothing leads there. */
  onOpenApprovals?: (() => void) | undefined
  onOpenPasswords?: (() => void) | undefined
  /** Which features the app has: the settings of others are not shown. */
  has?: ((feature: PanelId) => boolean) | undefined
}

export interface SectionProps extends SettingsHost {
  open: (page: PageId) => void
}
