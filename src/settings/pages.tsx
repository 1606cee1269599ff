import { type ComponentType } from 'react'

import { layoutSpecOf } from '#app/settings/core/layoutChoice.ts'
import { RestorePage } from '#security/backup/RestorePage.tsx'

import { NetworksPage } from './networks/NetworksPage.tsx'
import { PhraseRevealPage } from '#security/secrets/PhraseRevealPage.tsx'
import { WipePage } from '#security/secrets/WipePage.tsx'
import type { SettingsHost } from './SettingsHost.ts'
import { ThemeStudio } from './themes/ThemeStudio.tsx'
import { useSetting } from '#app/ui/useSetting.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'

const LayoutStudio = lazyScreen(
  () => import('./layouts/LayoutStudio.tsx').then((file) => file.LayoutStudio),
  () => <GhostRows />,
)

type PageProps = Pick<SettingsHost, 'onClose' | 'onShell'>

export const PAGES = {
  themes: { title: 'title.themes', narrow: false, Page: ThemeStudio },
  layouts: { title: 'title.layout', narrow: false, Page: LayoutsPage },
  networks: { title: 'title.networks', narrow: false, Page: NetworksPage },
  reveal: { title: 'title.reveal', narrow: true, Page: PhraseRevealPage },
  restore: { title: 'title.restore', narrow: true, Page: RestorePage },
  wipe: { title: 'title.danger', narrow: true, Page: WipePage },
} as const satisfies Record<
  string,
  { title: `title.${string}`; narrow: boolean; Page: ComponentType<PageProps> }
>

export type PageId = keyof typeof PAGES

function LayoutsPage({ onShell }: PageProps) {
  const [mode] = useSetting('uiMode')
  return (
    <LayoutStudio
      onApply={(choice, save) => {
        if (onShell && layoutSpecOf(choice).shell !== mode) onShell(save)
        else save()
      }}
    />
  )
}
