import { useCallback } from 'react'

import { type Settings, useSettingsStore } from '#app/settings/settings.ts'

import { tellIfUnsaved } from './tellIfUnsaved.ts'

/** One choice and how to change it. A change that can't be stored is none: the control shows the old value. */
export function useSetting<Field extends keyof Settings>(
  field: Field,
): readonly [value: Settings[Field], save: (value: Settings[Field]) => Promise<void>] {
  const value = useSettingsStore((settings) => settings[field])
  const save = useCallback(
    (next: Settings[Field]) => tellIfUnsaved(useSettingsStore.getState().update({ [field]: next })),
    [field],
  )
  return [value, save]
}
