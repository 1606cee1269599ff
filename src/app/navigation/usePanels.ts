import { createContext, use } from 'react'

import type { ArgsOf, PlainPanelId } from './PanelArgs.ts'
import type { PanelId } from './PanelId.ts'

export interface Panels {
  /** Replaces the open panel, if any. An id without a panel opens nothing. */
  open: {
    (id: PlainPanelId): void
    <Id extends PanelId>(id: Id, args: ArgsOf<Id>): void
  }
  /** A control that leads to a missing panel is not drawn. */
  has: (id: PanelId) => boolean
  close: () => void
}

const NO_PANELS: Panels = { open: () => undefined, has: () => false, close: () => undefined }

/** Provided by the main view; a test provides its own. Outside the open wallet there are no panels. */
export const PanelsContext = createContext(NO_PANELS)

/** How a screen of any room opens a panel of any other. The result stays the same between renders. */
export const usePanels = (): Panels => use(PanelsContext)
