// The wallet's backup on Monad that a passkey opens on any device: turned on, brought up to date, removed.

import { biometricWords } from '#app/session/platform/biometricWords.ts'
import { toast } from '#app/ui/toast.ts'
import { passkeyBackups } from '#config/deployment/passkeyBackups.ts'
import { securityKeys } from '#config/storageKeys/security.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { accountCredentialId } from '#keyring/client/passkeys/passkeyAccount.ts'
import { PASSKEY_ACCOUNT_SALT } from '#keyring/client/passkeys/passkeyAccountSalt.ts'
import { passkeyRpId } from '#keyring/client/passkeys/passkeyRpId.ts'
import {
  createPasskeySecret,
  isPrfUnavailable,
  type PasskeySecret,
  readPasskeySecret,
  walletFromPasskeySecret,
} from '#keyring/client/passkeys/passkeySecret.ts'
import { enablePasskeyUnlock } from '#keyring/client/passkeys/passkeyUnlock.ts'
import { localUnlockCredentialId } from '#keyring/client/passkeys/walletPasskey.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { walletPasswordOrPasskey } from '#security/walletPasswordOrPasskey.ts'

import { agreedBackup, isLive, signPut } from './backupContract.ts'
import { passkeyBackupT } from './backupTexts.ts'
import { needsRestorePassword, openSealedBackup } from './core/backupBlob.ts'
import { type BackupKeys, deriveBackupKeys } from './core/backupKeys.ts'
import {
  CHANGED,
  forgetPasskeyBackup,
  listBegunBackups,
  listPasskeyBackups,
  noteChangedElsewhere,
  type PasskeyBackupEntry,
  takeBegunBackup,
} from './passkeyBackupList.ts'
import {
  type BackupStep,
  isFromElsewhere,
  oneAtATime,
  payForBackup,
  sealAndStoreBackup,
} from './sealAndStoreBackup.ts'

/** Long enough to be read beside what else the screen shows then. */
const NOTICE_MS = 15_000

export interface BackupOptions {
  /** The password of the wallet. Not needed where the wallet comes from a passkey. */
  password?: string | undefined
  /** Asked for besides the passkey, on every restore. */
  restorePassword?: string | undefined
  onStep?: ((step: BackupStep) => void) | undefined
}

export class PasswordMissing extends UserError {
  constructor() {
    super('Enter your wallet password to continue.')
  }
}

export async function createPasskeyBackup(
  account: WalletAccount,
  { password, restorePassword, onStep }: BackupOptions,
): Promise<void> {
  await assertLive()
  const credentialId = await accountCredentialId()
  if (!credentialId) {
    if (!password) throw new PasswordMissing()
    onStep?.('checking')
    await keyring.confirmPassword(password)
  }
  const known = credentialId ?? (await takeBegunBackup())
  onStep?.(known ? 'passkey' : 'newPasskey')
  const passkey = known ? await askPasskey(known) : await newPasskey()
  await withKeys(passkey, async (keys, fromPasskey) => {
    await sealAndStoreBackup({
      keys,
      credentialId: passkey.credentialId,
      password: password || fromPasskey,
      restorePassword,
      account,
      onStep,
    })
  })
}

/** A passkey of this device, which unlocks the wallet here and opens a backup of its own elsewhere. */
export async function passkeySetupWithBackup(
  account: WalletAccount,
  password: string,
  { restorePassword, onStep }: Omit<BackupOptions, 'password'> = {},
): Promise<void> {
  await assertLive()
  onStep?.('newPasskey')
  await enablePasskeyUnlock(password)
  const credentialId = await localUnlockCredentialId()
  if (!credentialId) throw new UserError(passkeyBackupT('pb.err.unread'))
  onStep?.('passkey')
  await withKeys(await askPasskey(credentialId), (keys) =>
    sealAndStoreBackup({ keys, credentialId, password, restorePassword, account, onStep }),
  )
}

export async function updatePasskeyBackup(
  entry: PasskeyBackupEntry,
  account: WalletAccount,
  { password, restorePassword, onStep }: BackupOptions,
): Promise<void> {
  onStep?.('passkey')
  // Only the passkey that the wallet was made from gives its password.
  const isOfWallet = entry.credentialId === (await accountCredentialId())
  const known = isOfWallet ? password : await walletPasswordOrPasskey(password ?? '')
  await withKeys(await askPasskey(entry.credentialId), async (keys, fromPasskey) => {
    assertOwner(keys, entry)
    if (entry.requiresPassword && !restorePassword)
      throw new UserError('Enter your restore password to update this backup.')
    if (restorePassword) await assertOpens(keys, entry, restorePassword)
    await sealAndStoreBackup({
      keys,
      credentialId: entry.credentialId,
      password: known || fromPasskey,
      restorePassword,
      account,
      onStep,
    })
  })
}

/** Sealed anew with a slip of the finger, the backup would open for nobody. */
async function assertOpens(
  keys: BackupKeys,
  { digestSalt }: PasskeyBackupEntry,
  restorePassword: string,
): Promise<void> {
  const { blob } = await agreedBackup(keys.owner)
  // What another device has written is opened before it is replaced.
  if (!needsRestorePassword(blob) || (await isFromElsewhere(blob))) return
  const { sealed, key } = await openSealedBackup({ sealed: blob, sealKey: keys.sealKey }, restorePassword)
  try {
    await keyring.previewPortable(sealed, key, keys.aad, digestSalt)
  } catch (cause) {
    throw new UserError(passkeyBackupT('pb.err.wrongRestorePw'), { cause })
  }
}

/** Learns what other devices have done since: a backup may be gone, or hold something else than this wallet. */
export async function lookAtPasskeyBackups(): Promise<void> {
  const look = async ({ owner, digest }: PasskeyBackupEntry) => {
    const { blob, nonce } = await agreedBackup(owner)
    // A node that is behind knows of no backup yet.
    if (blob === '0x') return nonce > 0n ? forgetPasskeyBackup(owner) : undefined
    if (digest !== CHANGED && (await isFromElsewhere(blob)))
      await noteChangedElsewhere(owner, needsRestorePassword(blob))
  }
  await Promise.allSettled((await listPasskeyBackups()).map(look))
}

/** Puts nothing in its place. What was there stays in the network's past, sealed. What this device hasn't opened stays. */
export async function removePasskeyBackup(
  entry: PasskeyBackupEntry,
  account: WalletAccount,
  onStep?: (step: BackupStep) => void,
): Promise<void> {
  onStep?.('passkey')
  await withKeys(await askPasskey(entry.credentialId), async (keys) => {
    assertOwner(keys, entry)
    await oneAtATime(keys.owner, async () => {
      const { blob, nonce } = await agreedBackup(keys.owner)
      if (await isFromElsewhere(blob)) {
        await noteChangedElsewhere(entry.owner, needsRestorePassword(blob))
        throw new UserError(passkeyBackupT('pb.err.changedElsewhere'))
      }
      if (blob === '0x' && nonce === 0n) throw new UserError(passkeyBackupT('pb.err.silent'))
      // Another device may have removed it.
      if (blob !== '0x') await payForBackup(account, await signPut(keys, '0x', nonce), onStep)
      await forgetPasskeyBackup(entry.owner)
    })
  })
}

/** Only where somebody else pays for it. Never fails: settings offer it again. True when it was written. */
export async function autoPasskeyBackup(
  secret: Uint8Array,
  credentialId: string,
  password: string,
): Promise<boolean> {
  const keys = deriveBackupKeys(secret)
  try {
    if (!(await isLive())) return false
    // A backup that was removed is not made again by itself.
    if ((await agreedBackup(keys.owner)).nonce !== 0n) return false
    await sealAndStoreBackup({ keys, credentialId, password })
    return true
  } catch (error) {
    console.warn('[zelvar] automatic Face ID backup did not complete:', (error as Error).message)
    return false
  } finally {
    wipe(keys.ownerKey)
  }
}

/** For a passkey that didn't make the wallet: without the copy that was announced it opens nothing on other devices. */
export const copyForPasskey = (...backup: Parameters<typeof autoPasskeyBackup>): Promise<void> =>
  copyOrTell(() => autoPasskeyBackup(...backup))

/** Turns on unlocking with a passkey, and backs the wallet up with it where that costs nothing. */
export async function enablePasskeyUnlockWithBackup(password: string): Promise<void> {
  await enablePasskeyUnlock(password)
  await copyOrTell(async () => {
    const credentialId = await localUnlockCredentialId()
    if (!credentialId || !(await isLive())) return false
    const { secret } = await askPasskey(credentialId)
    const isWritten = await autoPasskeyBackup(secret, credentialId, password)
    wipe(secret)
    return isWritten
  })
}

const ANNOUNCED = securityKeys.announcedCopy

/** Whoever was told of a copy hears when it wasn't made. */
function copyOrTell(copy: () => Promise<boolean>): Promise<void> {
  return withLock(ANNOUNCED, async () => {
    await kvStore.set(ANNOUNCED, true).catch(() => undefined)
    if (!(await copy().catch(() => false))) tellOfNoCopy()
    await kvStore.del(ANNOUNCED).catch(() => undefined)
  })
}

/** Also when the page ended before the copy was there. */
export function tellOfCutCopy(): Promise<void> {
  return withLock(ANNOUNCED, async () => {
    if (!(await kvStore.get(ANNOUNCED))) return
    if (!(await findCutCopy().catch(() => false))) tellOfNoCopy()
    await kvStore.del(ANNOUNCED)
  })
}

/** The relay may have written it after the page. Whether all of the wallet is in it shows at the next update. */
async function findCutCopy(): Promise<boolean> {
  const passkeys = await Promise.all([localUnlockCredentialId(), accountCredentialId()])
  const begun = (await listBegunBackups()).find(({ credentialId }) => passkeys.includes(credentialId))
  if (!begun || (await agreedBackup(begun.owner)).blob === '0x') return false
  await noteChangedElsewhere(begun.owner, false)
  return true
}

function tellOfNoCopy(): void {
  if (passkeyBackups.contract) toast(passkeyBackupT('pb.noCopy', biometricWords()), 'alert', NOTICE_MS)
}

async function assertLive(): Promise<void> {
  if (!(await isLive()))
    throw new UserError(passkeyBackupT('pb.err.notLive', { name: biometricWords().Name }))
}

const askPasskey = (credentialId: string) =>
  readPasskeySecret({ rpId: passkeyRpId(), salt: PASSKEY_ACCOUNT_SALT, credentialId })

async function newPasskey(): Promise<PasskeySecret> {
  try {
    return await createPasskeySecret({
      rpId: passkeyRpId(),
      salt: PASSKEY_ACCOUNT_SALT,
      platformOnly: true,
    })
  } catch (error) {
    if (!isPrfUnavailable(error)) throw error
    throw new UserError(passkeyBackupT('pb.err.noSecret'), { cause: error })
  }
}

/** Both the passkey's secret and the key made from it are gone afterwards. */
async function withKeys(
  { secret }: PasskeySecret,
  work: (keys: BackupKeys, passwordFromPasskey: string) => Promise<void>,
): Promise<void> {
  const keys = deriveBackupKeys(secret)
  const { password } = walletFromPasskeySecret(secret)
  wipe(secret)
  try {
    await work(keys, password)
  } finally {
    wipe(keys.ownerKey)
  }
}

function assertOwner(keys: BackupKeys, { owner }: PasskeyBackupEntry): void {
  if (keys.owner.toLowerCase() !== owner.toLowerCase())
    throw new UserError(passkeyBackupT('pb.err.otherPasskey'))
}
