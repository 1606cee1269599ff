import { getBalance, getTransactionCount } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { PASSKEY_ACCOUNT_SALT } from '#keyring/client/passkeys/passkeyAccountSalt.ts'
import {
  mnemonicToSeed,
  readPasskeySecret,
  walletFromPasskeySecret,
} from '#keyring/client/passkeys/passkeySecret.ts'
import { deriveEvmKey } from '#keyring/core/deriveEvmKey.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { isLive, monad, readBackup } from './backupContract.ts'
import { isBackupBlob, needsRestorePassword } from './core/backupBlob.ts'
import { deriveBackupKeys } from './core/backupKeys.ts'

/** What a passkey gives back. In both cases the wallet is then opened with `password`. */
export type PasskeySignIn = { password: string; credentialId: string } & (
  | {
      kind: 'backup'
      sealed: Hex
      sealKey: Hex
      aad: Hex
      owner: Hex
      /** The backup also asks for the password that it was given. */
      needsPassword: boolean
    }
  /** The passkey's own wallet: there is no backup, or nobody could tell. */
  | {
      kind: 'derived'
      mnemonic: string
      backupCheckFailed: boolean
      /** Its first address on Monad has never been used: perhaps the person meant another passkey. */
      looksEmpty: boolean
    }
)

/** One user check, in which the person picks any of their passkeys for this site. */
export async function signInWithPasskey(): Promise<PasskeySignIn> {
  const { secret, credentialId } = await readPasskeySecret({
    rpId: location.hostname,
    salt: PASSKEY_ACCOUNT_SALT,
  })
  const { mnemonic, password } = walletFromPasskeySecret(secret)
  const { ownerKey, owner, sealKey, aad } = deriveBackupKeys(secret)
  wipe(secret, ownerKey)
  const found = await findBackup(owner)
  if (found.blob) {
    const needsPassword = needsRestorePassword(found.blob)
    return { kind: 'backup', sealed: found.blob, sealKey, aad, owner, needsPassword, password, credentialId }
  }
  return {
    kind: 'derived',
    mnemonic,
    password,
    credentialId,
    backupCheckFailed: found.failed,
    looksEmpty: await looksEmpty(mnemonic),
  }
}

async function findBackup(owner: Hex): Promise<{ blob?: Hex; failed: boolean }> {
  try {
    if (!(await isLive())) return { failed: false }
    const { blob } = await readBackup(owner)
    return isBackupBlob(blob) ? { blob, failed: false } : { failed: false }
  } catch {
    return { failed: true }
  }
}

/** False also when Monad doesn't answer: only a sure answer is worth a question. */
async function looksEmpty(mnemonic: string): Promise<boolean> {
  const address = firstAddress(mnemonic)
  try {
    const client = evmClient(monad())
    const [count, balance] = await Promise.all([
      getTransactionCount(client, { address }),
      getBalance(client, { address }),
    ])
    return count === 0 && balance === 0n
  } catch {
    return false
  }
}

function firstAddress(mnemonic: string): Hex {
  const seed = mnemonicToSeed(mnemonic)
  const { privateKey, address } = deriveEvmKey(seed, 0)
  wipe(seed, privateKey)
  return address as Hex
}
