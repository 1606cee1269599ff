/*
 * Maps each settings page id to a title key, a width flag and the component that draws the page.
 * The ids are taken from the table itself, so a new entry there also widens what `open` in
 * SectionProps accepts. Four pages are imported directly, while the layout page is fetched when it
 * is first drawn and shows a loading note until then.
 */
import { type ComponentType, lazy, Suspense } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { NetworksPage } from './networks/NetworksPage.tsx'
import { PhraseRevealPage } from './secrets/PhraseRevealPage.tsx'
import { WipePage } from './secrets/WipePage.tsx'
import { ThemeStudio } from './themes/ThemeStudio.tsx'

/**
 * `lazy` expects a module with a default export, and LayoutStudio is a named one, so the loaded
 * module is reshaped here.
 */
const LayoutStudio = lazy(() =>
  import('./layouts/LayoutStudio.tsx').then((file) => ({ default: file.LayoutStudio })),
)

/**
 * `satisfies` checks the entries and still keeps their literal keys. Annotated as a Record
 * instead, PageId would widen to plain `string`. LayoutsPage can be used here ahead of its place
 * because function declarations are hoisted; as a `const` arrow it would throw while the module
 * loads.
 */
export const PAGES = {
  themes: { title: 'title.themes', narrow: false, Page: ThemeStudio },
  layouts: { title: 'title.layout', narrow: false, Page: LayoutsPage },
  networks: { title: 'title.networks', narrow: false, Page: NetworksPage },
  reveal: { title: 'title.reveal', narrow: true, Page: PhraseRevealPage },
  wipe: { title: 'title.danger', narrow: true, Page: WipePage },
} as const satisfies Record<
  string,
  { title: `title.${string}`; narrow: boolean; Page: ComponentType<{ onClose: () => void }> }
>

/**
 * At present 'themes', 'layouts', 'networks', 'reveal' or 'wipe'. Renaming a key in the table
 * breaks its callers at compile time, not at run time.
 */
export type PageId = keyof typeof PAGES

/**
 * The lazy component suspends while its module loads. With the boundary here only this page turns
 * into the note; without it, the nearest boundary further up would replace more of the screen.
 */
function LayoutsPage() {
  const common = useCommonT()
  return (
    <Suspense fallback={<p className="z-note">{common('common.loading')}</p>}>
      <LayoutStudio />
    </Suspense>
  )
}
