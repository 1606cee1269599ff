/*
 * Saves, changes and reads the mail contacts of an account. Each write reads the saved contact and
 * replaces it under the one "records" lock, so changes made at the same time don't undo each
 * other. The search for an upgrade uses the network and therefore runs before that lock is taken;
 * its result is then merged into whatever is saved by that time.
 */
import { type MailUpgrade, findMailUpgrade } from '#chains/mail/findMailUpgrade.ts'
import { peopleChanged } from '#chains/people/paidNames.ts'
import { mailSafetyNumber } from '#core/mail/mailBundle.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { mailSettings } from '#messaging/identity/mailSettings.ts'
import { type Mailer, withMailRecords } from '#messaging/Mailer.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import { currentThreadOf } from '#messaging/mailThreads.ts'
import { t } from '#messaging/texts.ts'

/**
 * 12 hours, or 43,200,000 ms.
 */
const MAIL_UPGRADE_RECHECK_MS = 12 * 3_600_000

/** The code of the error when keys that were verified in person would be replaced. */
export const VERIFIED_KEYS_CHANGED = 'verified-keys-changed'

/** While the contact's keys are the same, their saved upgrade and the mark of verification stay. */
export function saveContactAs(
  mailer: Mailer,
  contact: MailContact,
  { displayName = '', takeNewKeys = false }: { displayName?: string | undefined; takeNewKeys?: boolean } = {},
): Promise<MailContact> {
  const { stores, accountId } = mailer
  return withMailRecords(mailer, async () => {
    const before = await stores.findMailContact(accountId, contact.key)
    // Set only while the bundle hash is unchanged. What belongs to the keys, the upgrade and the
    // mark of verification, is taken from `same`; what belongs to the person is taken from
    // `before`.
    const same = before?.bundleHash === contact.bundleHash ? before : undefined
    // Nothing is saved in this case. A caller can tell the error by its code and call again with
    // `takeNewKeys`; the old mark of verification is then not carried over.
    if (before?.verifiedInPerson && !same && !takeNewKeys)
      throw new UserError(t('verifiedKeysChanged', { name: before.displayName }), {
        code: VERIFIED_KEYS_CHANGED,
      })
    // A given name comes before the contact's own, and blanks count as none. `blockedAt` and
    // `addedAt` outlast a change of keys, so new keys don't lift a block. A contact once found as
    // 'qr' stays 'qr' when it comes again as 'address', but a new 'handle' replaces it.
    const saved = {
      ...contact,
      displayName: displayName.trim() || contact.displayName,
      // Somebody whom the person has looked up stays one when a message of theirs is accepted.
      source: (contact.source === 'address' && before?.source) || contact.source,
      addedAt: before?.addedAt ?? contact.addedAt,
      upgrade: same?.upgrade ?? contact.upgrade,
      verifiedInPerson: same?.verifiedInPerson ?? contact.verifiedInPerson,
      blockedAt: before?.blockedAt,
    }
    await stores.saveMailContact(accountId, saved)
    return saved
  })
}

export async function markContactVerified(mailer: Mailer, contactKey: string): Promise<void> {
  await changeContact(mailer, contactKey, (contact) => ({ ...contact, verifiedInPerson: true }))
  // Called after the save is done, so a reader that it prompts finds the mark in place.
  peopleChanged()
}

/** Null also when the search fails. */
export async function checkContactUpgrade(mailer: Mailer, contact: MailContact): Promise<MailUpgrade | null> {
  if (contact.upgrade) return contact.upgrade
  // A contact that was never checked counts from 0 and is searched for at once.
  if (Date.now() - (contact.upgradeCheckedAt ?? 0) < MAIL_UPGRADE_RECHECK_MS) return null
  try {
    const found = await findMailUpgrade(contact.mailAddress, contact.bundle)
    // The contact may have changed during the search, so an upgrade that was saved meanwhile is
    // kept. If the search throws, this is skipped and no time is noted, so the next call tries
    // again.
    await changeContact(mailer, contact.key, (saved) => ({
      ...saved,
      upgrade: saved.upgrade ?? found ?? undefined,
      upgradeCheckedAt: Date.now(),
    }))
    return found
  } catch {
    return null
  }
}

/** Made from the keys that the current thread uses, on both sides. */
export async function mailSafetyNumberFor(
  { stores, keyring, accountId }: Mailer,
  contactKey: string,
): Promise<string | null> {
  const contact = await stores.findMailContact(accountId, contactKey)
  if (!contact) return null
  const thread = currentThreadOf(await stores.loadMailThreads(accountId), contact.key)
  // Only a thread of generation 2 uses the upgrade's keys. With an older thread or none, the
  // number is made from the contact's first bundle.
  const upgrade = thread?.generation === 2 ? contact.upgrade : undefined
  // The own bundle must be of the same generation as the other side's: 2 with an upgrade,
  // otherwise 1. Without a thread, the rotation comes from the settings.
  const own = await keyring.mailPublicBundle(
    accountId,
    thread?.rotation ?? mailSettings().rotation,
    upgrade ? 2 : 1,
  )
  return mailSafetyNumber(hexToBytes(own.bundle), hexToBytes((upgrade ?? contact).bundle))
}

/**
 * Applies `change` to the contact as it is saved now, not to a caller's older copy. A contact that
 * is no longer saved is left out, so a late change doesn't bring it back.
 */
function changeContact(
  mailer: Mailer,
  key: string,
  change: (saved: MailContact) => MailContact,
): Promise<void> {
  const { stores, accountId } = mailer
  return withMailRecords(mailer, async () => {
    const saved = await stores.findMailContact(accountId, key)
    if (saved) await stores.saveMailContact(accountId, change(saved))
  })
}
