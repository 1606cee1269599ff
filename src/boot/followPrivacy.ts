import { type SettingsState, useSettingsStore } from '#app/settings/settings.ts'
import { silenceServices } from '#lib/http/serviceFetch.ts'

export function followPrivacy(): void {
  const follow = ({ privacyMode, loaded }: SettingsState) =>
    // Until the settings are read, nobody knows whether it is on.
    privacyMode || !loaded ? silenceServices('market', 'explorer', 'image') : silenceServices()
  follow(useSettingsStore.getState())
  useSettingsStore.subscribe(follow)
}
