import type { ComponentType } from 'react'

import type { PanelId } from '#app/ui/viewId.ts'

/**
 * One line of the panel table: which screen an id opens, what the main view gives it and what is forgotten
 * when it closes. `Main` is the main view's state with its operations.
 */
export interface PanelLine<Main, Props extends object = object> {
  id: PanelId
  load: () => Promise<ComponentType<Props>>
  /** What the screen is given, or nothing while it can't be shown (no account yet, no recipient chosen). */
  given: (main: Main) => Props | undefined
  /** A screen is made afresh when its key changes. */
  key?: (main: Main) => string
  /** The fields of the main view's state that closing this panel empties. */
  clears?: readonly (keyof Main)[]
}
