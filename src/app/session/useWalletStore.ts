/*
 * Makes the app's wallet store by handing createWalletStore the real key ring, settings, hooks and
 * kept password, where testTab.ts passes its own.
 */
import { useSettingsStore } from '#app/settings/settings.ts'
import { keyring } from '#keyring/client/keyring.ts'

import { createWalletStore } from './createWalletStore.ts'
import * as kept from './keptUnlock.ts'
import { isBackgroundServiceRunning } from './platform/backgroundService.ts'
import { sessionHooks } from './sessionHooks.ts'
import { biometricSigningGate, clearBiometricSignoff } from './signingGate.ts'

// Runs as the module loads, so whoever imports the store has the gate set as well.
keyring.guardSigning(biometricSigningGate)

export const { useWalletStore, noteActivity } = createWalletStore({
  keyring,
  settings: useSettingsStore,
  hooks: sessionHooks,
  kept,
  clearSignoff: clearBiometricSignoff,
  isWatching: isBackgroundServiceRunning,
  channelName: 'zelvar-lifecycle',
})
