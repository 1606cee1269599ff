// A wallet whose phrase and password come from a passkey, so the passkey alone brings it back on another device.

import { attempt } from '#lib/attempt.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { PASSKEY_ACCOUNT_SALT } from './passkeyAccountSalt.ts'
import { type SignInPasskeyRecord, readPasskeyAccount, storeNewPasskeyAccount } from './passkeyRecords.ts'
import { passkeyRpId } from './passkeyRpId.ts'
import {
  createPasskeySecret,
  isPrfUnavailable,
  type PasskeySecret,
  readPasskeySecret,
  walletFromPasskeySecret,
} from './passkeySecret.ts'

export const PASSKEY_SETUP_HINT = `This device's built-in passkeys can't hold a wallet. At the prompt pick Google Password Manager or "Use a phone" — or use Pair a device.`

/** Makes the passkey and remembers which one it was. The phrase and password still have to become the wallet. */
export async function createPasskeyAccount(): Promise<
  { mnemonic: string; password: string } & Pick<PasskeySecret, 'secret' | 'credentialId'>
> {
  try {
    const { credentialId, secret } = await createPasskeySecret({
      rpId: passkeyRpId(),
      salt: PASSKEY_ACCOUNT_SALT,
    })
    const wallet = walletFromPasskeySecret(secret)
    await rememberPasskeyAccount(credentialId, wallet.password)
    return { ...wallet, secret, credentialId }
  } catch (error) {
    throw isPrfUnavailable(error) ? new UserError(PASSKEY_SETUP_HINT, { cause: error }) : error
  }
}

/** From the moment that a wallet with this password stands, the passkey opens it on this device. */
export function rememberPasskeyAccount(credentialId: string, password: string): Promise<void> {
  return storeNewPasskeyAccount({ credentialId, prfSalt: bytesToHex(PASSKEY_ACCOUNT_SALT) }, password)
}

/** The passkey that this device's wallet was made from. */
export async function accountCredentialId(): Promise<string | undefined> {
  return (await readPasskeyAccount())?.credentialId
}

/** The wallet's password, after one user check. */
export async function passkeyAccountPassword(): Promise<string> {
  const record = await readPasskeyAccount()
  if (!record) throw new UserError('No passkey account on this device.')
  const salt = saltOf(record)
  if (salt?.length !== 32 || typeof record.credentialId !== 'string') {
    throw new UserError(
      "This device's passkey record is unusable. Sign in with your recovery phrase instead.",
    )
  }
  const { secret } = await readPasskeySecret({
    rpId: passkeyRpId(),
    salt,
    credentialId: record.credentialId,
  })
  return walletFromPasskeySecret(secret).password
}

function saltOf({ prfSalt }: Partial<SignInPasskeyRecord>): Uint8Array | undefined {
  return typeof prfSalt === 'string' ? attempt(() => hexToBytes(prfSalt)) : undefined
}
