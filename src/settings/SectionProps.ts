import type { PageId } from './pages.tsx'
import type { SettingsHost } from './SettingsHost.ts'

export interface SectionProps extends SettingsHost {
  open: (page: PageId) => void
}
