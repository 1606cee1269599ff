import * as session from '#app/session/sessionHooks.ts'
import { type SettingsState, useSettingsStore } from '#app/settings/settings.ts'
import { keepQueryCache } from '#app/storage/keepQueryCache.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { silenceServices } from '#lib/http/serviceFetch.ts'

/**
 * What is fetched from outside rests sealed between visits, and in privacy mode only what must be asked is asked. `build`
 * changes with every change of the app.
 */
export function startOutsideData(build: string): () => void {
  // Until the settings are read, nobody knows whether privacy mode is on.
  const followPrivacy = ({ privacyMode, loaded }: SettingsState) =>
    privacyMode || !loaded ? silenceServices('market', 'explorer', 'image') : silenceServices()
  followPrivacy(useSettingsStore.getState())
  const stopFollowing = useSettingsStore.subscribe(followPrivacy)
  const stopKeeping = keepQueryCache({
    client: queryClient,
    keyring,
    session,
    build,
    isPrivate: () => useSettingsStore.getState().privacyMode,
  })
  return () => {
    stopFollowing()
    stopKeeping()
  }
}
