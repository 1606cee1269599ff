import { sendCall } from '#chains/evm/sendCall.ts'
import { backend } from '#config/deployment/backend.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { randomBytes } from '#keyring/client/passkeys/passkeyPrf.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { bytesToHex, type Hex } from '#lib/encoding/hex.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { orThrow } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { monad, putCall, readBackup, type SignedPut, signPut } from './backupContract.ts'
import { passkeyBackupT } from './backupTexts.ts'
import { blobWithPassword } from './core/backupBlob.ts'
import { type BackupKeys, restorePasswordKey } from './core/backupKeys.ts'
import { recordPasskeyBackup } from './passkeyBackupList.ts'

/** What is being done, for the screen to say. */
export type BackupStep =
  | 'checking'
  | 'newPasskey'
  | 'passkey'
  | 'restorePassword'
  | 'sealing'
  | 'preparing'
  | 'signing'
  | 'saving'

export interface BackupRequest {
  keys: BackupKeys
  credentialId: string
  password: string
  /** Without it the passkey alone opens the backup. */
  restorePassword?: string | undefined
  /** Pays where nobody else does. Without one only a first backup can be written. */
  account?: WalletAccount | undefined
  onStep?: ((step: BackupStep) => void) | undefined
}

/** Seals the whole wallet, puts it on Monad in place of an earlier one, and reads it back. */
export async function writeBackup(request: BackupRequest): Promise<void> {
  const { keys, credentialId, password, restorePassword, account, onStep } = request
  const salt = restorePassword === undefined ? undefined : randomBytes(16)
  let { sealKey } = keys
  if (salt && restorePassword !== undefined) {
    onStep?.('restorePassword')
    sealKey = await restorePasswordKey(sealKey, restorePassword, salt)
  }
  onStep?.('sealing')
  const sealed = await keyring.sealPortable(password, sealKey, keys.aad)
  const blob = salt ? blobWithPassword(bytesToHex(salt), sealed) : sealed

  const { nonce } = await readBackup(keys.owner)
  const isStored = async () => (await readBackup(keys.owner)).blob.toLowerCase() === blob.toLowerCase()
  const put = signPut(keys, blob, nonce)
  onStep?.('saving')
  // A relay that fell silent may have written it all the same.
  const isPaidFor = nonce === 0n && ((await isSponsored(put)) || (await isStored()))
  if (!isPaidFor) {
    if (!account) throw new UserError(passkeyBackupT('pb.err.fee'))
    await payForBackup(account, put, onStep)
  }
  if (!(await isStored())) throw new UserError(passkeyBackupT('pb.err.notWritten'))
  await recordPasskeyBackup(keys.owner, credentialId, salt !== undefined)
}

/** The account itself pays. Rejects with what became of it. */
export async function payForBackup(
  account: WalletAccount,
  put: SignedPut,
  onStep?: (step: BackupStep) => void,
): Promise<void> {
  const outcome = await sendCall({
    chain: monad(),
    account,
    keyring,
    call: putCall(put),
    onProgress: ({ step }) => step && onStep?.(step === 'preparing' || step === 'signing' ? step : 'saving'),
  })
  orThrow(outcome)
}

/** A first backup is paid by the app's relay, where it has something left. */
async function isSponsored({ owner, blob, deadline, signature }: SignedPut): Promise<boolean> {
  const { base, key } = backend
  try {
    const answer = await fetchJson(`${base}/monad-sponsor/backup`, {
      fetch: serviceFetch.backend,
      headers: { 'x-zelvar-key': key },
      body: { owner, blob, deadline: String(deadline), signature },
      timeoutMs: 60_000,
    })
    return isRecord(answer) && answer['sponsored'] === true && answer['status'] === 'success'
  } catch {
    return false
  }
}

export const hasOwner = (keys: BackupKeys, owner: Hex): boolean =>
  keys.owner.toLowerCase() === owner.toLowerCase()
