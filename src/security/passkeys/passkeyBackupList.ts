// What this device knows of the backups that it made. The backups themselves lie on Monad.

import { create } from 'zustand'

import { securityKeys } from '#config/storageKeys/security.ts'
import { randomBytes } from '#keyring/client/passkeys/passkeyPrf.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'

export interface PasskeyBackupEntry {
  /** base64url without padding. */
  credentialId: string
  owner: Hex
  digestSalt: Hex
  /** The digest of the wallet as it was then: another one now says that the backup is out of date. */
  digest: Hex
  /** Milliseconds. */
  updatedAt: number
  requiresPassword?: true
}

/** In place of a digest: another device has written this backup since. */
export const CHANGED = '0x'
/** In place of a digest: begun, and perhaps never written. */
const BEGUN = '0x0'

const backups = recordList<PasskeyBackupEntry>({
  key: securityKeys.passkeyBackups,
  keep: 100,
  idOf: ({ owner }) => owner.toLowerCase(),
  isItem: (value): value is PasskeyBackupEntry =>
    isRecord(value) &&
    ['credentialId', 'owner', 'digestSalt', 'digest'].every((field) => typeof value[field] === 'string'),
})

/** Counts the backups that this page noted or forgot: an automatic one can land while the settings are open. */
export const useBackupsNoted = create(() => 0)

export const listPasskeyBackups = async (): Promise<readonly PasskeyBackupEntry[]> =>
  (await backups.read()).filter(({ digest }) => digest !== BEGUN)

/** Before a first write, which may fail or be cut off after its passkey was made. */
export const noteBegunBackup = (owner: Hex, credentialId: string): Promise<void> =>
  backups.add({ credentialId, owner, digestSalt: newSalt(), digest: BEGUN, updatedAt: Date.now() })

/** Those whose end nobody saw. */
export const listBegunBackups = async (): Promise<readonly PasskeyBackupEntry[]> =>
  (await backups.read()).filter(({ digest }) => digest === BEGUN)

/** The passkey of a backup that was begun. Whoever tries again doesn't get one more, whose backup would be a second one. */
export async function takeBegunBackup(): Promise<string | undefined> {
  const [latest] = await listBegunBackups()
  // Whoever no longer has it gets a new one next time.
  if (latest) await backups.change((all) => all.filter(({ digest }) => digest !== BEGUN))
  return latest?.credentialId
}

/** Tells the wallet as it is now from every other one. */
export type WalletMark = Pick<PasskeyBackupEntry, 'digestSalt' | 'digest'>

export async function markWallet(): Promise<WalletMark> {
  const digestSalt = newSalt()
  return { digestSalt, digest: await keyring.portableDigest(digestSalt) }
}

const newSalt = (): Hex => bytesTo0x(randomBytes(16))

/** Notes a backup in place of an earlier one of the same passkey. `mark` is of the wallet that it holds. */
export async function recordPasskeyBackup(
  owner: Hex,
  credentialId: string,
  requiresPassword: boolean,
  mark: WalletMark,
): Promise<void> {
  const entry: PasskeyBackupEntry = {
    credentialId,
    owner,
    ...mark,
    updatedAt: Date.now(),
    ...(requiresPassword && { requiresPassword }),
  }
  await backups.change((all) => [...others(all, owner), entry])
  useBackupsNoted.setState((noted) => noted + 1)
}

/** Another device has written this backup: it counts as out of date until its content was added here. */
export async function noteChangedElsewhere(owner: Hex, requiresPassword: boolean): Promise<void> {
  await backups.patch(owner.toLowerCase(), (entry) => ({
    ...entry,
    digest: CHANGED,
    ...(requiresPassword && { requiresPassword }),
  }))
  useBackupsNoted.setState((noted) => noted + 1)
}

export async function forgetPasskeyBackup(owner: Hex): Promise<void> {
  await backups.change((all) => others(all, owner))
  useBackupsNoted.setState((noted) => noted + 1)
}

/** Those that no longer hold all of the wallet. A closed wallet can't be compared and has none. */
export async function stalePasskeyBackups(): Promise<readonly PasskeyBackupEntry[]> {
  const all = await listPasskeyBackups()
  const stale = await Promise.all(
    all.map(({ digestSalt, digest }) =>
      keyring.portableDigest(digestSalt).then(
        (now) => now.toLowerCase() !== digest.toLowerCase(),
        () => false,
      ),
    ),
  )
  return all.filter((_, at) => stale[at])
}

const others = (all: readonly PasskeyBackupEntry[], owner: string) =>
  all.filter((entry) => entry.owner.toLowerCase() !== owner.toLowerCase())
