// Alice's folder and who is in it, honest or not.

import { assert } from 'vitest'

import { seededBytes } from '#core/mail/testing/testIdentity.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { newId } from '#passwords/core/formats.ts'
import { entrySealKey, folderBucket, inboxBucket, monthOf } from '#passwords/core/keys/buckets.ts'
import { type VaultCard, cardFingerprint, cardOf } from '#passwords/core/keys/card.ts'
import { sealEnvelope } from '#passwords/core/keys/envelope.ts'
import type { VaultKeys } from '#passwords/core/keys/vaultKeys.ts'
import { validateEntry } from '#passwords/core/records/entry.ts'
import { encodeEntry } from '#passwords/core/records/entryContent.ts'
import { encodeRecord } from '#passwords/core/records/recordParts.ts'
import { type VaultRecord, signRecord } from '#passwords/core/records/VaultRecord.ts'
import { currentEpoch } from '#passwords/core/sharing/folder.ts'
import type { Grant } from '#passwords/core/sharing/grant.ts'
import type { Rights } from '#passwords/core/sharing/members.ts'
import { sealGrant } from '#passwords/core/sharing/sealedGrant.ts'
import type { KovraVault } from '#passwords/core/vault/KovraVault.ts'

import { type MemoryChain, memoryChain } from './memoryChain.ts'
import { NOW, keysOf, testVault } from './testVault.ts'

/**
 * The forging helpers below share this source for new ids, folder keys, signing and sealing.
 * Vaults made by testVault draw from their own.
 */
export const rng = seededBytes('sharing')
/**
 * assert.fail throws, so a test without a folder stops here and callers never get undefined.
 */
export const folderOf = (vault: KovraVault) => vault.folderList()[0] ?? assert.fail()
export const offerTo = (vault: KovraVault) => vault.pendingGrants()[0] ?? assert.fail()

/** Alice's folder with two items. `link` is her connection, which a test may break. */
export async function start() {
  const chain = memoryChain()
  // The arrow given to Alice looks up link.post at each call, so replacing it later affects her
  // vault at once. Members from invite get the chain itself and keep posting.
  const link = { post: chain.post }
  const alice = testVault('alice', { ...chain, post: (items) => link.post(items) })
  const folder = await alice.createFolder('Family')
  const ids = [await alice.put(folder, { title: 'a' }), await alice.put(folder, { title: 'b' })] as const
  const invite = async (name: string, rights: Rights = 'write') => {
    const member = testVault(name, chain)
    await letIn(alice, folder, member, rights)
    return member
  }
  return { chain, link, alice, folder, ids, invite }
}

/** The owner shares it, and the member accepts. */
export async function letIn(owner: KovraVault, folder: string, member: KovraVault, rights: Rights = 'write') {
  await owner.share(folder, member.card, rights)
  // The order matters: the first sync brings in the grant that offerTo picks, and the second runs
  // once the folder is accepted, so the member can then read it.
  await member.sync()
  await member.acceptGrant(offerTo(member), owner.card)
  await member.sync()
}

/** Lets `count` posts through, then fails: before the next one is sent, or after it has landed. */
export function breakingAfter(chain: MemoryChain, count: number, lands: boolean): BucketClient['post'] {
  let posts = 0
  return async (items) => {
    // With a count of 2, calls one and two pass. The third throws, after posting if `lands` is
    // true, and later calls throw without posting.
    if (posts++ < count) return chain.post(items)
    if (lands && posts === count + 1) await chain.post(items)
    throw new Error('offline')
  }
}

/** Posts what no honest vault would, with the folder key that `holder` has. */
export async function forge(
  chain: MemoryChain,
  holder: KovraVault,
  signer: string | null,
  change: Partial<VaultRecord>,
  name = 'Family',
) {
  // The name picks among the holder's folders, and a name they don't hold fails the test.
  const held = holder.folderList().find((one) => one.name === name) ?? assert.fail()
  const [folder, epoch] = [held.id, currentEpoch(held)]
  const body = encodeEntry(validateEntry({ title: 'forged' }))
  const facts = {
    op: 'put',
    folder,
    epoch: epoch.epoch,
    id: newId(rng),
    rev: 9,
    ts: NOW,
    writer: holder.me,
  } as const
  // `change` comes last, so it can replace any fact or the body. The bucket and the sealing key
  // below still come from the folder really held, so a record can claim one place and lie in
  // another.
  const record = { ...facts, body, ...change }
  const bucket = folderBucket(folder, epoch, monthOf(NOW))
  // The signer may be someone other than the writer named in the record. With null, nothing is
  // signed here.
  const parts = encodeRecord(signer ? signRecord(record, keysOf(signer).sigSecret, rng) : record, rng)
  await chain.post(
    parts.map((part) => ({ bucket, payload: sealEnvelope(entrySealKey(folder, epoch), bucket, part, rng) })),
  )
}

/**
 * offer passes a whole VaultKeys as the card, hence cardOf before the fingerprint.
 */
export const memberOf = (card: VaultCard) =>
  ({ vault: bytesToHex(card.vaultId), card: cardFingerprint(cardOf(card)), rights: 'write' }) as const

/** A grant that says whatever its sender likes. */
export async function offer(chain: MemoryChain, from: VaultKeys, to: VaultCard, change: Partial<Grant>) {
  const owner = memberOf(from)
  // By default the sender is the sole member and the epoch is 0. `change` can override even `from`
  // and `to`, while the sealing below still uses the real sender and recipient.
  const grant: Grant = {
    v: 1,
    folder: newId(rng),
    epoch: 0,
    name: 'Offered',
    key: bytesToHex(rng(32)),
    from: owner.vault,
    to: bytesToHex(to.vaultId),
    rights: 'write',
    members: [owner],
    policy: null,
    closed: [],
    ts: NOW,
    ...change,
  }
  // The month is that of NOW, even if `change` gives the grant another time.
  const bucket = inboxBucket(to, monthOf(NOW))
  await chain.post([{ bucket, payload: sealGrant(from, to, bucket, grant, rng) }])
}
