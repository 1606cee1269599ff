/*
 * Asks the phone's biometric plugin to confirm an action, after a first call has told what the
 * phone can do. A caller gets true to go on, false to stop quietly, or a `UserError` to show.
 */
import { askPlugin, callPlugin } from '#app/session/platform/nativeShell.ts'
import { asRecord } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'

import { ordersT as t } from './texts.ts'

const PLUGIN = 'BiometricAuthNative'
const STRONG = 1

/** False when the person cancels. A phone without strong biometrics isn't asked. */
export async function confirmWithBiometrics(reason: string): Promise<boolean> {
  const { isAvailable, strongBiometryIsAvailable } = asRecord(await askPlugin(PLUGIN, 'checkBiometry'))
  // Both flags must be exactly true for a prompt; otherwise the caller goes on as if confirmed.
  if (isAvailable !== true || strongBiometryIsAvailable !== true) return true
  try {
    await callPlugin(PLUGIN, 'internalAuthenticate', {
      reason,
      androidTitle: t('bg.bioTitle'),
      cancelTitle: t('bg.bioCancel'),
      allowDeviceCredential: false,
      androidConfirmationRequired: false,
      androidBiometryStrength: STRONG,
    })
    return true
  } catch (error) {
    // Anything can be thrown, even null, which couldn't be destructured without the fallback.
    const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown }
    if (code === 'userCancel') return false
    // The system's own words, in the phone's language.
    throw new UserError(typeof message === 'string' && message ? message : t('bg.bioFailed'), {
      cause: error,
    })
  }
}
