/*
 * Hands one member the key of a folder's current epoch, sealed for their card and posted to their
 * inbox. The card comes first, because both the inbox and the seal depend on it. The grant is
 * built once and serves both attempts, so they carry the same content and time.
 */
import { KovraFault } from '#passwords/core/KovraFault.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { inboxBucket, writingMonth } from '#passwords/core/keys/buckets.ts'
import { cardFingerprint } from '#passwords/core/keys/card.ts'
import type { CardExtension } from '#passwords/core/keys/publishedCard.ts'
import { type FolderState, currentEpoch, endForMembers, intended } from '#passwords/core/sharing/folder.ts'
import { type Grant, MAX_CLOSED_EPOCHS } from '#passwords/core/sharing/grant.ts'
import type { Member } from '#passwords/core/sharing/members.ts'
import { fitsSecondGeneration, sealGrant } from '#passwords/core/sharing/sealedGrant.ts'

import { fetchExtension } from './cardDirectory.ts'
import type { VaultState } from './VaultState.ts'

/** Posts the current epoch's key into the member's inbox: second generation where that works, else first. */
export async function sendGrant(
  state: VaultState,
  folder: FolderState,
  member: Member,
  client: BucketClient,
): Promise<void> {
  const card = await state.cardFor(member.vault, member.card)
  if (!card)
    throw new KovraFault('noMemberCard', `no card for member ${member.vault}`, { words: member.vault })
  const grant = grantFor(state, folder, member)
  const bucket = inboxBucket(card, writingMonth(grant.ts))
  const post = async (extension?: CardExtension) => {
    // Checked again for each attempt, since the vault may have been locked during the awaits
    // before it.
    state.assertOpen()
    await client.post([{ bucket, payload: sealGrant(state.keys, card, bucket, grant, state.rng, extension) }])
  }
  // A lookup that fails counts as no extension; it doesn't keep the member from the key.
  const extension = fitsSecondGeneration(grant)
    ? await fetchExtension(state.client, member.vault, card).catch(() => undefined)
    : undefined
  await (extension ? post(extension).catch(() => post()) : post())
}

function grantFor(state: VaultState, folder: FolderState, { vault, rights }: Member): Grant {
  const { epoch, key, members } = currentEpoch(folder)
  // Epochs for which there is no end to tell are left out first, so they don't use up places in
  // the capped list.
  const closed = folder.epochs.flatMap((one) => {
    const block = endForMembers(folder, one)
    return block === null ? [] : [{ epoch: one.epoch, block }]
  })
  return {
    v: 1,
    folder: folder.sharedId,
    epoch,
    name: folder.name,
    key: bytesToHex(key),
    from: state.me,
    to: vault,
    rights,
    members: [{ vault: state.me, card: cardFingerprint(state.card), rights: 'write' }, ...members],
    policy: intended(folder).policies[vault] ?? null,
    closed: closed.slice(-MAX_CLOSED_EPOCHS),
    ts: state.now(),
  }
}
