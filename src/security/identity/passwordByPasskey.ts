import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { passwordFromPasskey } from '#keyring/client/passkeys/passwordFromPasskey.ts'

/** The wallet's password, from somebody who has just been checked: the signing confirmation doesn't ask again at once. */
export async function passwordByPasskey(): Promise<string> {
  const password = await passwordFromPasskey()
  markBiometricSignoff()
  return password
}
