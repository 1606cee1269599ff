import { hasPasskeyAccount, hasPasskeyUnlock } from './passkeyRecords.ts'

/** Whether this device has a passkey that gives the wallet's password. */
export const hasPasskeyPassword = async (): Promise<boolean> =>
  (await hasPasskeyUnlock()) || (await hasPasskeyAccount())

let prefersOther = false

/**
 * The passkey made for unlocking comes before the one that the wallet was made from. Whoever has only one of them left
 * gets to it with the next try.
 */
export async function passwordFromPasskey(): Promise<string> {
  const [unlocks, made] = await Promise.all([hasPasskeyUnlock(), hasPasskeyAccount()])
  const isMade = made && (prefersOther || !unlocks)
  try {
    return isMade
      ? await (await import('./passkeyAccount.ts')).passkeyAccountPassword()
      : await (await import('./passkeyUnlock.ts')).unlockWithPasskey()
  } catch (error) {
    prefersOther = !isMade
    throw error
  }
}
