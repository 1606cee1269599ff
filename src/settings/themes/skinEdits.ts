// Every change of the look shows at once. Choices are stored at once too; edits are stored when the person pauses, so that
// a dragged slider doesn't write at every step.

import { type CustomTheme, normalizeCustomTheme } from '#app/settings/core/customTheme.ts'
import type { SkinChoice } from '#app/settings/core/skinChoice.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { tellIfUnsaved } from '#app/ui/tellIfUnsaved.ts'

const PAUSE_MS = 250

/** The newest look. Storing an older one must not bring that back. */
let newest: SkinChoice | undefined
/** Outlives the screen: leaving it in the middle of an edit loses nothing. */
let waiting: ReturnType<typeof setTimeout> | undefined

export function editTheme(change: Partial<CustomTheme>): void {
  const { skin } = useSettingsStore.getState()
  const custom = normalizeCustomTheme({ ...skin.custom, ...change })
  newest = { ...skin, id: 'custom', custom }
  useSettingsStore.setState({ skin: newest })
  clearTimeout(waiting)
  waiting = setTimeout(store, PAUSE_MS, newest)
}

/** Also stores what was edited a moment ago. */
export function chooseSkin(change: Partial<Omit<SkinChoice, 'custom'>>): void {
  clearTimeout(waiting)
  newest = { ...useSettingsStore.getState().skin, ...change }
  store(newest)
}

/** Where it can't be stored, the look stays for this visit. */
function store(skin: SkinChoice): void {
  const storing = useSettingsStore
    .getState()
    .update({ skin })
    .then(() => {
      if (newest && newest !== skin) useSettingsStore.setState({ skin: newest })
    })
  void tellIfUnsaved(storing)
}
