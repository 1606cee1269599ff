import { hasPasskeyAccount, hasPasskeyUnlock } from './passkeyRecords.ts'

/** Whether this device has a passkey that gives the wallet's password. */
export const hasPasskeyPassword = async (): Promise<boolean> =>
  (await hasPasskeyUnlock()) || (await hasPasskeyAccount())

/** The passkey made for unlocking comes before the one that the wallet was made from. */
export async function passwordFromPasskey(): Promise<string> {
  if (await hasPasskeyUnlock()) return (await import('./passkeyUnlock.ts')).unlockWithPasskey()
  return (await import('./passkeyAccount.ts')).passkeyAccountPassword()
}
