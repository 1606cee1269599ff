import * as session from '#app/session/sessionHooks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { startQueryCachePersistence } from '#app/storage/startQueryCachePersistence.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { listenZcashChannel } from '#portfolio/private/zcashShieldedBalance.ts'

/** What is fetched from outside rests sealed between visits. `build` changes with every change of the app. */
export function keepOutsideData(build: string): void {
  startQueryCachePersistence({
    client: queryClient,
    keyring,
    session,
    build,
    isPrivate: () => useSettingsStore.getState().privacyMode,
  })
  listenZcashChannel()
}
