/*
 * Tests grants from sealing to verification, and the rules for what they carry: which of two
 * colliding epoch keys wins, who may still write while an epoch closes, and how membership intents
 * merge. Alice is the sender, Bob the recipient and Mallory the outsider; the constants at the top
 * form one valid grant, which the cases vary.
 */
import { assert, describe, expect, test } from 'vitest'

import { flipped, seededBytes } from '#core/mail/testing/testIdentity.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { jsonBytes } from '#passwords/core/formats.ts'
import { inboxBucket } from '#passwords/core/keys/buckets.ts'
import { keysOf } from '#passwords/core/testing/testVault.ts'

import { type FolderEpoch, mergeEpochs } from './epochs.ts'
import { afterCutoff, parseFolder } from './folder.ts'
import { type Grant, validateGrant } from './grant.ts'
import { mergeIntents, newIntent, parseIntents, removal, replayIntents } from './intents.ts'
import { MAX_MEMBERS, type Rights } from './members.ts'
import { openGrant, sealGrant } from './sealedGrant.ts'

const rng = seededBytes('grants')
const [alice, bob, mallory] = [keysOf('alice'), keysOf('bob'), keysOf('mallory')]
const [from, to, folder] = [bytesToHex(alice.vaultId), bytesToHex(bob.vaultId), 'f'.repeat(32)]
const inbox = inboxBucket(bob, 682)
const member = { vault: to, card: 'c'.repeat(64), rights: 'write' } as const
const grant: Grant = {
  v: 1,
  folder,
  epoch: 70,
  name: 'Family',
  key: 'e'.repeat(64),
  from,
  to,
  rights: 'read',
  members: [member],
  policy: null,
  closed: [{ epoch: 0, block: 5 }],
  ts: 1,
}

// `bytes` is the size of the sealed post and `most` the longest JSON body that it can carry. Bob's
// keys serve as his extension, which selects the second generation.
describe.each([
  { generation: 1, extension: undefined, bytes: 13_933, most: 7595, tooLarge: /^grant too large$/ },
  { generation: 2, extension: bob, bytes: 16_318, most: 5547, tooLarge: /second-generation/ },
])('a grant of generation $generation', ({ generation, extension, bytes, most, tooLarge }) => {
  const seal = (body: Grant, sender = alice) => sealGrant(sender, bob, inbox, body, rng, extension)

  test('opens only for its recipient, unchanged, in its inbox', () => {
    const post = seal(grant)
    // The result also carries the proof and `verify`, hence a partial match.
    expect(openGrant(bob, inbox, post)).toMatchObject({ grant, generation })
    expect(openGrant(mallory, inbox, post)).toBeUndefined()
    // The inbox is bound into the seal, so the right keys fail in a neighbouring inbox.
    expect(openGrant(bob, inboxBucket(bob, 683), post)).toBeUndefined()
    // The flipped bytes range from the magic at the front, through the key exchange, to the last
    // sealed byte.
    for (const at of [3, 4, 5, 40, 1600, -1]) expect(openGrant(bob, inbox, flipped(post, at))).toBeUndefined()
  })

  test("verifies only with the signer's card under the sender's id", () => {
    const opened = openGrant(bob, inbox, seal(grant))
    // Mallory signs with her own key under Alice's id. Sealing compares just the ids, so this goes
    // through and opens; `verify` is what tells it apart.
    const forged = openGrant(bob, inbox, seal(grant, { ...mallory, vaultId: alice.vaultId }))
    const verdicts = [
      opened?.verify(alice),
      opened?.verify({ ...alice, vaultId: bob.vaultId }),
      forged?.verify(alice),
    ]
    expect(verdicts).toEqual([true, false, false])
  })

  test('has one size up to its limit', () => {
    // Measured with an empty filler, so that each added `x` makes the body exactly one byte
    // longer. Validation lets the extra key pass.
    const bare = jsonBytes({ ...grant, filler: '' }).length
    const ofSize = (size: number) => ({ ...grant, filler: 'x'.repeat(size - bare) })
    expect([seal(grant).length, seal(ofSize(most)).length]).toEqual([bytes, bytes])
    expect(() => seal(ofSize(most + 1))).toThrow(tooLarge)
  })
})

test('the most members fit one grant beside the longest name and the most closed epochs', () => {
  // Epochs 0 to 63 all lie below the grant's epoch 70, as validation demands.
  const closed = Array.from({ length: 64 }, (_, epoch) => ({ epoch, block: 9_999_999_999 }))
  const fullest = { ...grant, name: 'x'.repeat(256), closed, members: Array(MAX_MEMBERS).fill(member) }
  expect(sealGrant(alice, bob, inbox, fullest, rng)).toHaveLength(13_933)
})

test.each([
  [{ key: 'e' }, 'bad grant ids'],
  [{ epoch: -1 }, 'bad epoch'],
  [{ name: '密'.repeat(86) }, 'bad folder name'],
  [{ rights: 'all' }, 'bad rights'],
  [{ members: [{ ...member, card: '' }] }, 'bad member'],
  [{ closed: [{ epoch: 70, block: 1 }] }, 'bad closed epochs'],
  [{ policy: { approveEach: true } }, 'bad policy'],
])('a grant with %o is refused', (change, message) => {
  // The name has just 86 characters, but at three bytes each they make 258, over the limit of 256.
  // Closed epoch 70 is refused because it is the grant's own.
  expect(() => validateGrant({ ...grant, ...change })).toThrow(message)
})

test('two keys for one epoch leave the same winner, whichever came first', () => {
  const epoch = (key: Uint8Array, closedAt: number | null): FolderEpoch => {
    return { epoch: 3, key, shared: false, members: [], closedAt, openedAt: null }
  }
  const [a, b] = [epoch(rng(32), null), epoch(rng(32), null)]
  // Swapping the sides must change neither the winner nor the list of losers.
  expect(mergeEpochs(folder, [a], [b])).toEqual(mergeEpochs(folder, [b], [a]))
  expect(mergeEpochs(folder, [a], [b]).lost).toHaveLength(1)
  // The same key is no collision: the copies merge, and the earliest known end, 7, stays.
  expect(mergeEpochs(folder, [a], [epoch(a.key, 7), epoch(a.key, 9)])).toEqual({
    epochs: [epoch(a.key, 7)],
    lost: [],
  })
})

test('in the closing block only the owner and those who stay may write', () => {
  const epochs = [
    { epoch: 1, key: 'a'.repeat(64), members: [], closedAt: 10 },
    { epoch: 2, key: 'b'.repeat(64), members: [member] },
  ]
  // Parsing fills in what is omitted; without an `ownerCard` this is the owner's own record.
  const body = parseFolder({ name: '', owner: from, epochs }) ?? assert.fail()
  const closed = body.epochs[0] ?? assert.fail()
  const lateIn = (block: number) =>
    [from, to, 'removed'].filter((writer) => afterCutoff(body, closed, writer, block))
  // Each list names those who are too late. Epoch 1 closes at block 10: Alice owns the folder and
  // Bob may write in epoch 2, so both are late from 11 on, the removed writer already from 10.
  expect([9, 10, 11].map(lateIn)).toEqual([[], ['removed'], [from, to, 'removed']])
})

test('an altered intent is dropped, and of two with the same revision the one that gives less counts', () => {
  const added = newIntent({ op: 'add', ...member, policy: null }, 4, from)
  const removed = newIntent(removal(to), 4, to)
  // The altered copy keeps its old id, which no longer matches the digest of its fields.
  expect(parseIntents([added, { ...added, rights: 'read' }, removed, null])).toEqual([added, removed])
  // On equal revisions a removal sorts after an addition, so it has the last word although it is
  // passed first.
  expect(replayIntents(mergeIntents([removed], [added])).members).toEqual([])
  // The id depends on the revision, so several revisions show that the rights decide and not the
  // chance order of the digests.
  for (const rev of [4, 5, 6, 7]) {
    const giving = (rights: Rights) => newIntent({ op: 'add', ...member, rights, policy: null }, rev, from)
    expect(mergeIntents([giving('write')], [giving('read')])).toEqual([giving('read')])
  }
})
