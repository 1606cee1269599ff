// When the user asked for it, nothing is signed, sealed, revealed or exported unless the device checked its user in the
// last five minutes. The worker knows nothing of this: it protects from someone who picks up an open wallet, not from
// code that runs in the page.

import { UserError } from '#lib/UserError.ts'

const WINDOW_MS = 5 * 60_000

/** The option is on, but nothing on this device can answer for the user. */
export class BiometricUnavailableError extends UserError {
  override readonly name = 'BiometricUnavailableError'
  override readonly code = 'biometric-unavailable'

  constructor() {
    super(
      'Require Face ID to sign is on, but this device has no passkey for this wallet, so nothing was signed. Turn passkey unlock back on, or turn off Require Face ID in Settings.',
    )
  }
}

/** What the gate asks of the settings. */
export interface SigningSettings {
  loaded: boolean
  biometricSign: boolean
  load: () => Promise<void>
}

/** Finds the wallet's passkey, and asks it for the user. */
export interface UserCheck {
  credential: () => Promise<string | null>
  check: (credentialId: string) => Promise<void>
}

export function createSigningGate(settings: () => SigningSettings, user: () => Promise<UserCheck>) {
  /** In memory only, so every visit starts with a check. */
  let lastSignoff = 0
  const isOpen = () => Date.now() - lastSignoff < WINDOW_MS

  const runBiometricSignoff = async (): Promise<void> => {
    const { credential, check } = await user()
    const id = await credential().catch(() => null)
    if (id === null) throw new BiometricUnavailableError()
    try {
      await check(id)
    } catch (error) {
      throw new UserError('The Face ID / fingerprint check was cancelled or failed, so nothing was signed.', {
        cause: error,
      })
    }
    lastSignoff = Date.now()
  }

  return {
    /** Checks the user now; a success counts for the next five minutes. */
    runBiometricSignoff,

    /** Resolves when a call may go on. */
    biometricSigningGate: async (): Promise<void> => {
      if (!settings().loaded)
        await settings()
          .load()
          .catch(() => undefined)
      const { loaded, biometricSign } = settings()
      if (!loaded) {
        throw new UserError(
          "ZELVAR couldn't read your security settings, so nothing was signed. Reload and try again.",
        )
      }
      if (biometricSign && !isOpen()) await runBiometricSignoff()
    },

    /** Whether the next signature would ask for the user. */
    biometricSignoffDue: (): boolean => {
      const { loaded, biometricSign } = settings()
      return (!loaded || biometricSign) && !isOpen()
    },

    /** The user has just answered a passkey's prompt for something else. */
    markBiometricSignoff: (): void => {
      lastSignoff = Date.now()
    },

    clearBiometricSignoff: (): void => {
      lastSignoff = 0
    },
  }
}
