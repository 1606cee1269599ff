// From what somebody typed or scanned to a contact whose keys were read from chain and checked.

import { getAddress } from 'viem'

import { findMailUpgrade, findUpgradeAt } from '#chains/mail/findMailUpgrade.ts'
import {
  type MailRecord,
  type PublishedBundle,
  agreedMailRecord,
  publishedBundleAt,
} from '#chains/mail/mailDirectory.ts'
import { mailBundleHash, verifySelfSignedBundle } from '#core/mail/mailBundle.ts'
import { mailContactLabel } from '#core/mail/mailLists.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { type MailCard, parseMailUri } from '#messaging/core/mailCard.ts'
import { parseMailTarget } from '#messaging/core/mailTarget.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import { t } from '#messaging/texts.ts'

import { holderOf } from './holderOf.ts'

/** Takes a contact card, a mail address, an @handle or a #id. The contact is not saved. */
export async function resolveMailContact(text: string): Promise<MailContact> {
  // A card is tried first, as it names its own keys by hash and block. Any other text is read as a
  // target.
  const card = parseMailUri(text.trim())
  if (card) return contactFromCard(card)
  const target = parseMailTarget(text)
  if (target.kind === 'invalid') throw new UserError(t(target.reason))
  if (target.kind === 'address') return contactFromAddress(getAddress(target.address), 'address')
  // A plain name isn't looked up on chain; it ends here with an error that repeats it.
  if (target.kind === 'person') throw new UserError(t('nobodyCalled', { name: target.name }))
  return contactFromAddress(await holderOf(target), target.kind)
}

/**
 * Starts from the address alone. The record gives the hash and the block, the bundle is read for
 * that block, and it must pass the check before a contact is made. A missing record and a missing
 * bundle have different messages.
 */
async function contactFromAddress(mailAddress: Hex, source: MailContact['source']): Promise<MailContact> {
  const record = await agreedMailRecord(mailAddress)
  if (!record) throw new UserError(t('noKeysYet'))
  const published = await publishedBundleAt(mailAddress, record.publishedAt)
  if (!published) throw new UserError(t('keysUnreadable'))
  // Gives the record the shape of a card, so both ways share `checkPublishedBundle` and
  // `contactOf`. It has no `walletAddress`, which therefore becomes null in the contact.
  const pinned = { mailAddress, bundleHash: record.bundleHash, bundleBlock: record.publishedAt }
  checkPublishedBundle(published, pinned)
  return lookupContactUpgrade(contactOf(pinned, published.bundle, record, source))
}

/**
 * Here the card says which keys are expected, by block and hash. The record from chain adds only
 * the handle and the id, and may be absent.
 */
async function contactFromCard(card: MailCard): Promise<MailContact> {
  const { mailAddress, bundleBlock, upgrade: named } = card
  const published = await publishedBundleAt(mailAddress, bundleBlock)
  if (!published) throw new UserError(t('cardWithoutKeys'))
  checkPublishedBundle(published, card)
  const contact = contactOf(card, published.bundle, await agreedMailRecord(mailAddress), 'qr')
  // An upgrade that the card names must be found, or the whole card is refused. When it names
  // none, one is searched for, and a failed search does no harm.
  if (!named) return lookupContactUpgrade(contact)
  const upgrade = await findUpgradeAt(mailAddress, published.bundle, named.block, named.bundleHash)
  if (!upgrade) throw new UserError(t('cardUpgradeMissing'))
  return { ...contact, upgrade, upgradeCheckedAt: Date.now() }
}

/**
 * Both checks are needed. The hash ties the bytes to the expected fingerprint, and the signature
 * ties them to the mail address: a bundle with the right hash that another address signed still
 * fails.
 */
function checkPublishedBundle({ bundle, selfSig }: PublishedBundle, expected: MailCard): void {
  const bytes = hexToBytes(bundle)
  if (bytesTo0x(mailBundleHash(bytes)) !== expected.bundleHash.toLowerCase())
    throw new UserError(t('wrongFingerprint'))
  // Without a valid signature there is no owner, which gives the same error as a wrong owner.
  const owner = verifySelfSignedBundle(bytes, hexToBytes(selfSig))?.mailAddress
  if (!owner || bytesTo0x(owner) !== expected.mailAddress.toLowerCase())
    throw new UserError(t('notSelfSigned'))
}

/** The handle is the contract's: anybody can write any name into a card. */
function contactOf(
  { mailAddress, bundleHash, bundleBlock, walletAddress }: MailCard,
  bundle: Hex,
  record: MailRecord | null,
  source: MailContact['source'],
): MailContact {
  // `||` turns an empty handle into null too, which `??` would let through.
  const names = { mailAddress, handle: record?.handle || null, id: record?.id || null }
  // `key` is the address in lower case, so one address written in different cases leads to the
  // same saved contact. `verifiedInPerson` starts as false even for a scanned card;
  // `saveContactAs` carries an earlier mark over.
  return {
    ...names,
    key: mailAddress.toLowerCase(),
    bundleHash: bundleHash.toLowerCase() as Hex,
    bundleBlock,
    bundle,
    walletAddress: walletAddress ?? null,
    source,
    verifiedInPerson: false,
    displayName: mailContactLabel(names),
    addedAt: Date.now(),
  }
}

async function lookupContactUpgrade(contact: MailContact): Promise<MailContact> {
  try {
    const upgrade = await findMailUpgrade(contact.mailAddress, contact.bundle)
    // The time is noted even when nothing was found, so `checkContactUpgrade` waits before it
    // searches again.
    return { ...contact, upgrade: upgrade ?? undefined, upgradeCheckedAt: Date.now() }
  } catch {
    // Returned without `upgradeCheckedAt`, so the next `checkContactUpgrade` searches at once.
    return contact
  }
}
