import { useSettingsStore } from '#app/settings/settings.ts'

import { useSendRequestStore } from './sendRequest.ts'

/** Opens the post-quantum send screen and turns its account on, without waiting for the setting to be stored. */
export function openPqSend(): void {
  const { pqAccountEnabled, update } = useSettingsStore.getState()
  // Whoever can't store settings is told by the screen that opens.
  if (!pqAccountEnabled) void update({ pqAccountEnabled: true }).catch(() => undefined)
  useSendRequestStore.getState().openPqSend({})
}
