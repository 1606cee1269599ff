/*
 * Builds a signing gate for the app from the live settings and the passkey functions, which are
 * imported only when the gate asks for them. Without passkey support there is no credential, so it
 * gets null.
 */
import { useSettingsStore } from '#app/settings/settings.ts'
import { createSigningGate } from '#keyring/client/passkeys/createSigningGate.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'

export const signingGate = createSigningGate(useSettingsStore.getState, async () => {
  const { biometricSignoff, walletPasskeyCredential } =
    await import('#keyring/client/passkeys/walletPasskey.ts')
  return {
    credential: async () => (passkeySupported() ? walletPasskeyCredential() : null),
    check: biometricSignoff,
  }
})

export const {
  biometricSigningGate,
  biometricSignoffDue,
  clearBiometricSignoff,
  markBiometricSignoff,
  runBiometricSignoff,
} = signingGate
