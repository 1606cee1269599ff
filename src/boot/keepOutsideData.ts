import { onlineManager } from '@tanstack/react-query'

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
  // Before the query library hears of it.
  addEventListener('online', noteConnection, true)
}

function noteConnection(): void {
  // What began without a connection ends without its answers, and would pass for today's.
  void queryClient.refetchQueries({
    type: 'active',
    fetchStatus: 'fetching',
    predicate: ({ options }) => options.networkMode === 'always',
  })
  // The library takes every page for online at its start, so that a first connection is no news to it.
  onlineManager.setOnline(false)
  onlineManager.setOnline(true)
}
