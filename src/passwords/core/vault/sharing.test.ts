/*
 * Runs several vaults against one chain in memory and checks what each of them lists after members
 * change while devices are lost, cut off or out of date. A change of members is posted as an
 * announcement, a cutoff, a grant for each member and then the items again, so the number of posts
 * let through picks the step at which it breaks. Vaults learn of each other by syncing, which
 * makes the order of syncs part of each scenario. Replacing `link.post` steers one device's posts,
 * and `chain.unfinal` holds back the newest blocks. A folder starts at epoch 0.
 */
import { assert, describe, expect, test, vi } from 'vitest'

import { bytesToHex } from '#lib/encoding/hex.ts'
import { randomOf } from '#lib/randomOf.ts'
import { newId } from '#passwords/core/formats.ts'
import { entrySealKey, inboxBucket, monthOf } from '#passwords/core/keys/buckets.ts'
import { openEnvelope } from '#passwords/core/keys/envelope.ts'
import { currentEpoch } from '#passwords/core/sharing/folder.ts'
import type { Rights } from '#passwords/core/sharing/members.ts'
import { sealGrant } from '#passwords/core/sharing/sealedGrant.ts'
import { earlierEntries } from '#passwords/core/records/entryContent.ts'
import { type MemoryChain, memoryChain } from '#passwords/core/testing/memoryChain.ts'
import {
  breakingAfter,
  folderOf,
  forge,
  letIn,
  offerTo,
  rng,
  start,
} from '#passwords/core/testing/sharedFolder.ts'
import { NOW, keysOf, relocked, testVault, titlesOf } from '#passwords/core/testing/testVault.ts'

import type { KovraVault } from './KovraVault.ts'

/** A node that doesn't answer the next looks. */
const unsteady = (chain: MemoryChain, look: { failures: number }) => ({
  ...chain,
  finalizedBlock: async () => {
    // The count is lowered on each look: 1 makes the first look fail and the second work. It goes
    // below zero afterwards, so a test assigns it anew instead of adding to it.
    if (look.failures-- > 0) throw new Error('offline')
    return chain.finalizedBlock()
  },
})

test('a share is an announcement, a cutoff, a grant and every item again; then both sides write', async () => {
  const { chain, alice, folder, invite } = await start()
  const bob = await invite('bob')
  // Logs 5 to 7 are the grant and the two items that are written again, which makes logs 3 and 4
  // the announcement and the cutoff.
  expect(chain.logs.slice(5, 8).map(({ payload }) => payload.length)).toEqual([13_933, 8237, 8237])
  // The older epoch ends at the block of the announcement, log 3, although the cutoff that says so
  // comes after it.
  expect(folderOf(alice).epochs.map(({ closedAt }) => closedAt)).toEqual([chain.logs[3]?.block, null])
  await bob.put(folder, { title: 'c' })
  await alice.sync()
  expect([titlesOf(alice), titlesOf(bob), bob.pendingGrants()]).toEqual([
    ['a', 'b', 'c'],
    ['a', 'b', 'c'],
    [],
  ])

  // Three refusals: a member can't remove the owner, the owner can't share with their own vault,
  // and an unknown id can't be removed.
  await expect(bob.revoke(folder, alice.me)).rejects.toThrow("only the folder's owner can do that")
  await expect(alice.share(folder, alice.card, 'read')).rejects.toThrow("that's this vault")
  await expect(alice.revoke(folder, newId(rng))).rejects.toThrow('not a member')
})

describe('what opens the wallet', () => {
  const savings = { title: 'Savings', notes: 'all twelve words' }

  // Takes the place of the imported `start` within this block. Both of alice's devices post
  // through `link`, so that `before` can slip an event in between a decision and its post.
  async function start() {
    const chain = memoryChain()
    const link = { post: chain.post }
    const device = (seed: string) =>
      testVault('alice', { ...chain, post: (items) => link.post(items) }, seed, {
        // Any text that contains the notes of `savings` counts as opening the wallet, so the Wi-Fi
        // item never does.
        opensWallet: async (text) => text.includes(savings.notes),
      })
    const [phone, laptop, bob] = [device('phone'), device('laptop'), testVault('bob', chain)]
    const home = await phone.createFolder('Home')
    await phone.put(home, { title: 'Wi-Fi' })
    await laptop.sync()
    /** The next post reaches the chain only after `event`. */
    const before = (event: () => Promise<unknown>) => {
      link.post = async (items) => {
        // Put back before the event runs, because the event's own posts go through `link` as well
        // and would otherwise set it off again.
        link.post = chain.post
        await event()
        return chain.post(items)
      }
    }
    const shownToBob = async () => {
      await bob.sync()
      // Accepting is followed by a second sync, which reads the items that the new keys open.
      for (const offer of bob.pendingGrants()) await bob.acceptGrant(offer, phone.card)
      await bob.sync()
      return titlesOf(bob)
    }
    return { chain, phone, laptop, bob, home, before, shownToBob }
  }

  // The laptop last synced before the savings were saved, so its refusal shows that it looks at
  // the chain before it shares. It leaves no intent behind either, which a later sync could have
  // carried out.
  test('keeps a folder private, also on a device that hasn’t read it yet', async () => {
    const { phone, laptop, home, bob, shownToBob } = await start()
    await phone.put(home, savings)
    await expect(laptop.share(home, bob.card, 'read')).rejects.toThrow('nobody else gets')
    expect([await shownToBob(), folderOf(laptop).intents]).toEqual([[], []])
  })

  test('goes to a private folder where another device shares its own before it lands', async () => {
    const { phone, laptop, home, bob, before, shownToBob } = await start()
    const own = await phone.createFolder('Own')
    // The laptop's share goes through while the phone's save is on its way, so the save was meant
    // for a private folder that no longer is one.
    before(() => laptop.share(home, bob.card, 'read'))
    await phone.put(home, savings)
    await phone.sync()
    expect(await shownToBob()).toEqual(['Wi-Fi'])
    // The save isn't lost: it ends up in the other folder, which is still private, and bob sees
    // the Wi-Fi item alone.
    expect(phone.list(own).map(({ entry }) => entry.title)).toEqual(['Savings'])
  })

  test('stays unread where another device saves it as the share begins, which ends once it is moved', async () => {
    const { phone, laptop, home, bob, before, shownToBob } = await start()
    const own = await phone.createFolder('Own')
    // The other way round: here the share is on its way when the savings land in the folder.
    before(() => laptop.put(home, savings))
    await expect(phone.share(home, bob.card, 'read')).rejects.toThrow('nobody else gets')
    // Bob already has the key and the Wi-Fi item, so the share went ahead up to the one item that
    // is held back.
    expect([titlesOf(phone), await shownToBob()]).toEqual([['Savings', 'Wi-Fi'], ['Wi-Fi']])
    const { id } = phone.list(home).find(({ entry }) => entry.title === 'Savings') ?? assert.fail()
    await phone.move(home, id, own, {})
    // With the savings moved to a private folder nothing is in the way any longer, and the same
    // rotation can end without another call to share.
    await phone.finishRotations()
    expect([phone.unfinishedRotations(), await shownToBob()]).toEqual([[], ['Wi-Fi']])
  })

  test('doesn’t keep one of those who have read it already from being removed', async () => {
    const { phone, home, bob, chain } = await start()
    // This device has no `opensWallet` check, so it can save the savings and share them with bob.
    const older = testVault('alice', chain)
    await older.sync()
    await older.put(home, savings)
    await older.share(home, bob.card, 'read')
    await phone.sync()
    // The phone does have the check. It must not stop a removal, which would leave bob with access
    // to whatever is saved next.
    await phone.revoke(home, bob.me)
    expect([phone.unfinishedRotations(), titlesOf(phone)]).toEqual([[], ['Savings', 'Wi-Fi']])
  })
})

// Bob's published extension is what makes the second generation possible. The first share gives
// epoch 1 and the change of rights gives epoch 2.
test('a member with a published extension gets a second-generation grant, or the first kind if that fails', async () => {
  const { chain, link, alice, folder } = await start()
  const bob = testVault('bob', chain)
  await bob.publishCard()
  await alice.share(folder, bob.card, 'read')
  await bob.sync()
  expect(offerTo(bob).opened.generation).toBe(2)
  // Refuses payloads of the second generation's size and lets the others pass, among them the same
  // grant sealed in the first generation.
  link.post = (items) =>
    items[0]?.payload.length === 16_318 ? Promise.reject(new Error('too large')) : chain.post(items)
  await alice.share(folder, bob.card, 'write')
  await bob.sync()
  // One offer is pending, not two: the grant for epoch 2 has taken the place of the unanswered one
  // for epoch 1.
  expect(bob.pendingGrants()).toMatchObject([
    { grant: { epoch: 2, rights: 'write' }, opened: { generation: 1 } },
  ])
})

test('an item that is written again for a new member is still the change of whoever made it', async () => {
  const { alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  await bob.put(folder, { title: 'a', password: "bob's" }, ids[0])
  // Letting carol in makes alice's device write both items again under the new key, bob's among
  // them.
  await invite('carol')
  const writers = alice.list().map(({ entry, writer }) => [entry.title, writer])
  // Bob stays the writer of 'a', though alice's device posted the copy that is read now.
  expect(writers).toEqual([
    ['a', bob.me],
    ['b', alice.me],
  ])
  // The same words again, by somebody else: that is a change of their own.
  await alice.put(folder, { title: 'a', password: "bob's" }, ids[0])
  expect(alice.list()[0]?.writer).toBe(alice.me)
})

test('a removed member reads nothing new and writes nothing that counts; the others follow unasked', async () => {
  const { chain, alice, folder, ids, invite } = await start()
  const [bob, carol] = [await invite('bob'), await invite('carol')]
  await bob.sync()
  // Taken before the removal, so that `since` covers the rotation itself as well as the two saves
  // after it.
  const before = chain.logs.length
  await alice.revoke(folder, bob.me)
  await alice.put(folder, { title: 'from alice' })
  // Carol saves without having accepted anything again: a member follows the owner's next key on
  // their own.
  await carol.put(folder, { title: 'from carol' })
  // Sliced before bob's late posts, which his own keys would open.
  const since = chain.logs.slice(before)
  await bob.remove(folder, ids[0])
  await bob.put(folder, { title: 'late' })
  // As if a device of theirs hadn't known of the change, which would be written again.
  for (const { me } of [alice, carol]) await forge(chain, bob, 'bob', { writer: me })

  for (const vault of [alice, carol, bob]) await vault.sync()
  for (const vault of [alice, carol]) expect(titlesOf(vault)).toEqual(['a', 'b', 'from alice', 'from carol'])
  // Bob's own view goes on from the keys he has: his deletion and his late item count there and
  // nowhere else.
  expect(titlesOf(bob)).toEqual(['b', 'late'])
  // The keys of each epoch bob knows are tried on each payload since the removal, which checks the
  // encryption itself and not just what his vault chooses to list.
  const bobsKeys = folderOf(bob).epochs.map((epoch) => entrySealKey(folder, epoch))
  expect(
    since.filter(({ bucket, payload }) => bobsKeys.some((key) => openEnvelope(key, bucket, payload))),
  ).toEqual([])
})

// Each forged entry breaks one rule, and all of them are sealed by somebody who holds a key of the
// folder.
test('who holds the key still needs the right to write, a signature of their own and a possible revision', async () => {
  const { chain, alice, folder, invite } = await start()
  const [bob, carol] = [await invite('bob'), await invite('carol', 'read')]
  await bob.sync()
  await expect(carol.put(folder, {})).rejects.toThrow('this folder is read-only for you')
  // Signed properly, but by a member who may only read.
  await forge(chain, carol, 'carol', {})
  // Carol's signature under bob's name: bob may write, but he didn't sign it.
  await forge(chain, carol, 'carol', { writer: bob.me })
  // No signature at all, in the owner's name.
  await forge(chain, carol, null, { writer: alice.me })
  // Bob may write and has signed this one, but two invitations have brought the folder to epoch 2,
  // so epoch 1 is closed.
  await forge(chain, bob, 'bob', { epoch: 1 })
  // A revision this high could hardly be topped by later saves, so it is set aside even though its
  // writer and signature are in order.
  await forge(chain, bob, 'bob', { rev: 2 ** 40 })
  await alice.sync()
  // The impossible revision is the one entry that is reported as ignored; the other four are
  // dropped without a word.
  expect([titlesOf(alice), alice.ignoredEntries()]).toMatchObject([
    ['a', 'b'],
    [{ writer: bob.me, rev: 2 ** 40 }],
  ])
  // Forgetting doesn't bring the entry back. It clears the list, and an ordinary entry by bob
  // counts from then on.
  alice.forgetIgnored(folder, bob.me)
  await forge(chain, bob, 'bob', {})
  await alice.sync()
  expect(titlesOf(alice)).toContain('forged')
  expect(alice.ignoredEntries()).toEqual([])
})

test("a member whose card can't be found keeps nobody else from the new key, nor from being removed", async () => {
  const { chain, folder, invite } = await start()
  const [bob, carol, dave] = [await invite('bob'), await invite('carol'), await invite('dave')]
  // Carol is left out on purpose. The laptop will find the cards of bob and dave on the chain, but
  // not hers.
  for (const one of [bob, dave]) await one.publishCard()
  // Restored from the chain alone, where carol's card isn't.
  const laptop = testVault('alice', chain)
  await laptop.sync()
  // The call reports the card it couldn't find, yet bob's removal and dave's new key have gone
  // through by then.
  await expect(laptop.revoke(folder, bob.me)).rejects.toThrow(`no card for member ${carol.me}`)
  await laptop.put(folder, { title: 'c' })
  await dave.sync()
  // Dave reads an item saved after the removal, so he got the new key in spite of the error about
  // carol.
  expect(titlesOf(dave)).toEqual(['a', 'b', 'c'])
  await carol.publishCard()
  await laptop.sync()
  await carol.sync()
  // Once her card is published, an ordinary sync posts the outstanding grant, and nothing is left
  // to do.
  expect([titlesOf(carol), laptop.unfinishedRotations()]).toEqual([['a', 'b', 'c'], []])
})

test("a grant in the owner's name from another key is neither accepted nor followed", async () => {
  const { chain, alice, folder } = await start()
  const bob = testVault('bob', chain)
  await alice.share(folder, bob.card, 'write')
  await bob.sync()
  const [genuine, bucket] = [offerTo(bob), inboxBucket(bob.card, monthOf(NOW))]
  // Mallory's keys under alice's vault id: the sender's name is right, the signature isn't.
  const impostor = { ...keysOf('mallory'), vaultId: alice.card.vaultId }
  const payload = sealGrant(
    impostor,
    bob.card,
    bucket,
    { ...genuine.grant, epoch: 9, key: bytesToHex(rng(32)) },
    rng,
  )
  await chain.post([{ bucket, payload }])
  await bob.sync()
  // The forged offer does show up as pending. It is caught when it is checked against the card
  // that bob holds for alice.
  await expect(bob.acceptGrant(offerTo(bob), alice.card)).rejects.toThrow(
    'this grant was not signed by that card',
  )
  // Uses the offer kept from before, since the forged one is what `offerTo` finds by now.
  await bob.acceptGrant(genuine, alice.card)
  await bob.sync()
  // Bob is at epoch 1 with the genuine key, and the forged offer neither moved him to epoch 9 nor
  // stays pending.
  expect([currentEpoch(folderOf(bob)).epoch, titlesOf(bob), bob.pendingGrants()]).toEqual([1, ['a', 'b'], []])
})

describe('what a cursor has passed survives a lock:', () => {
  test('a grant that nobody has answered, but not one that was declined', async () => {
    const { chain, alice, folder } = await start()
    let bob = testVault('bob', chain)
    // Two offers, so that declining one can be told apart from losing both.
    for (const one of [folder, await alice.createFolder('Trip')]) await alice.share(one, bob.card, 'read')
    await bob.sync()
    bob = relocked('bob', bob, chain)
    // The sync cursor is past these grants, so they have to come from what the vault stored when
    // it was locked. The signature can still be checked afterwards.
    expect(offerTo(bob).opened.verify(alice.card)).toBe(true)
    bob.declineGrant(offerTo(bob))
    bob = relocked('bob', bob, chain)
    await bob.sync()
    // The declined folder doesn't come back after a lock and another sync, while the unanswered
    // one is kept.
    expect(bob.pendingGrants().map(({ grant }) => grant.name)).toEqual(['Trip'])
  })

  test.each([
    ['an item', []],
    ['a new key', ['carol']],
  ])("%s whose writer's card isn't published yet", async (_, others) => {
    const { chain, alice, folder, invite } = await start()
    // Bob is invited in both cases. With carol as a second guest there is also a key change for
    // his laptop to follow.
    for (const name of ['bob', ...others]) await invite(name)
    await alice.put(folder, { title: 'c' })
    // Alice's card was handed to bob's first device only, so this one can't check what she wrote
    // until it finds her card on the chain.
    let bobsLaptop = testVault('bob', chain)
    await bobsLaptop.sync()
    // Locked after its cursor has passed alice's entries, so what couldn't be checked must be part
    // of what the lock stores.
    bobsLaptop = relocked('bob', bobsLaptop, chain)
    // Neither shown nor lost: entries by an unknown writer stay out of the lists until the card
    // turns up.
    expect([titlesOf(bobsLaptop), bobsLaptop.pendingGrants()]).toEqual([[], []])
    await alice.publishCard()
    await bobsLaptop.sync()
    expect(titlesOf(bobsLaptop)).toEqual(['a', 'b', 'c'])
  })

  test("a new key whose record couldn't be posted", async () => {
    const { chain, invite } = await start()
    // None of bob's posts get through here, so he can learn the next key but can't record it on
    // the chain.
    let bob = relocked('bob', await invite('bob'), { ...chain, post: breakingAfter(chain, 0, false) })
    await invite('carol')
    await bob.sync()
    bob = relocked('bob', bob, chain)
    // After the lock he still has epoch 2, along with the note that its record has yet to be
    // posted.
    expect([currentEpoch(folderOf(bob)).epoch, bob.pendingRotations()]).toEqual([2, 1])
    // The array is evaluated from left to right, so the pending count is read after the sync has
    // posted the record.
    expect([(await bob.sync()).grants, bob.pendingRotations()]).toEqual([1, 0])
  })
})

// In the second case the chain has the post while the device believes that it failed, so resuming
// must not do the step twice over.
describe.each([
  ['was never sent', false],
  ['landed unheard', true],
])('a removal resumes after a lock when a post %s', (_, lands) => {
  // The index is the number of posts let through: 0 announces, 1 cuts off, 2 grants carol the key,
  // and 3 and 4 write the two items again, one post each.
  test.each(['announce', 'cutoff', 'grants', 'reseal', 'reseal'].map((step, posts) => ({ step, posts })))(
    'at $step ($posts posts done)',
    async ({ step, posts }) => {
      const { chain, link, alice, folder, invite } = await start()
      const [bob, carol] = [await invite('bob'), await invite('carol')]
      link.post = breakingAfter(chain, posts, lands)
      await expect(alice.revoke(folder, bob.me)).rejects.toThrow('offline')
      const unlocked = relocked('alice', alice, chain)
      // The step is the one that failed even where its post has landed, because the device never
      // heard of that.
      expect(unlocked.unfinishedRotations()).toMatchObject([{ folder, removing: [bob.me], adding: [], step }])

      await unlocked.sync()
      await unlocked.put(folder, { title: 'c' })
      // Sealed with the key that bob still has, so it may show up in none of the lists below.
      await bob.put(folder, { title: 'late' })
      // A device with no memory of the rotation has to arrive at the same result from the chain
      // alone.
      const fresh = testVault('alice', chain)
      for (const vault of [unlocked, carol, fresh]) {
        await vault.sync()
        const epochs = vault.list().map(({ id }) => vault.history(folder, id)?.current.epoch)
        // Epoch 1 let bob in, 2 let carol in and 3 is the removal. Resuming finishes that epoch
        // and doesn't start a fourth, and the items have all been written under it.
        expect([titlesOf(vault), epochs, vault.unfinishedRotations()]).toEqual([
          ['a', 'b', 'c'],
          [3, 3, 3],
          [],
        ])
      }
    },
  )
})

// The announcement and the cutoff are two posts and bob's grant is the third, so 2 stops before
// the key and 3 before the items.
test.each([
  ['the key', 2],
  ['the items', 3],
])('sharing again gives a member %s that a device which is gone had still to post', async (_, posts) => {
  const { chain, link, alice, folder } = await start()
  const bob = testVault('bob', chain)
  link.post = breakingAfter(chain, posts, false)
  await expect(alice.share(folder, bob.card, 'read')).rejects.toThrow('offline')
  // Has no job of its own and sees an epoch with the right members. The repeated share is what
  // makes it take over the work that was left.
  const restored = testVault('alice', chain)
  await restored.sync()
  await letIn(restored, folder, bob, 'read')
  expect(titlesOf(bob)).toEqual(['a', 'b'])
})

test('sharing again gives the others, too, the key that a device which is gone had still to post', async () => {
  const { chain, link, alice, folder, invite } = await start()
  // Bob is a member already and needs the new epoch's key as much as carol does. His card is
  // published so that a restored device can find it.
  const [bob, carol] = [await invite('bob'), testVault('carol', chain)]
  await bob.publishCard()
  // Stops after the cutoff: the older key is closed, and nobody has been given the new one.
  link.post = breakingAfter(chain, 2, false)
  await expect(alice.share(folder, carol.card, 'read')).rejects.toThrow('offline')
  const restored = testVault('alice', chain)
  await restored.sync()
  await restored.share(folder, carol.card, 'read')
  await bob.sync()
  // Counts for the owner only if bob has the new key by now, though the repeated share named carol
  // alone.
  await bob.put(folder, { title: 'c' })
  await restored.sync()
  expect(titlesOf(restored)).toEqual(['a', 'b', 'c'])
})

test('who is shared with once more, by a device whose first look fails, gets the key that another one had still to post', async () => {
  const { chain, link, alice, folder } = await start()
  const [bob, look] = [testVault('bob', chain), { failures: 0 }]
  const laptop = testVault('alice', unsteady(chain, look))
  // Synced before the share, so the laptop knows nothing of the epoch that alice is about to
  // announce.
  await laptop.sync()
  link.post = breakingAfter(chain, 2, false)
  await expect(alice.share(folder, bob.card, 'read')).rejects.toThrow('offline')
  // The laptop's first look fails just as it starts to share, and it has to find the other
  // device's announcement by a later one.
  look.failures = 1
  await letIn(laptop, folder, bob, 'read')
  expect(titlesOf(bob)).toEqual(['a', 'b'])
})

// With bob and carol to be granted the key, 1 stops before the cutoff, 2 before the grants and 4
// before the items.
test.each([
  ['before the older key is closed', 1],
  ['before anybody has the new key', 2],
  ['before the items are written again', 4],
])('a device that is lost %s leaves the change of members to the next one', async (_, posts) => {
  const { chain, link, alice, folder, invite } = await start()
  const bob = await invite('bob')
  const carol = testVault('carol', chain)
  // The restored device has no cards of its own to go by, so all three have to be on the chain.
  for (const one of [alice, bob, carol]) await one.publishCard()
  link.post = breakingAfter(chain, posts, false)
  await expect(alice.share(folder, carol.card, 'write')).rejects.toThrow('offline')
  const restored = testVault('alice', chain)
  await restored.sync()
  // Bob can't know the new key yet.
  await bob.put(folder, { title: 'c' })
  // After one post the older epoch is still open, so the folder isn't realised and counts as
  // unfinished. After the cutoff it is, and a device without a job has nothing to report, though
  // grants or items may be missing.
  expect(restored.unfinishedRotations().length).toBe(posts === 1 ? 1 : 0)
  // Lets enough blocks go by for the restored device to stop leaving the work to the one that
  // announced it.
  for (let block = 0; block < 1500; block++) await chain.post([])
  await restored.sync()
  await bob.sync()
  await carol.sync()
  await carol.acceptGrant(offerTo(carol), alice.card)
  for (const vault of [restored, carol, bob]) {
    await vault.sync()
    expect([titlesOf(vault), vault.unfinishedRotations()]).toEqual([['a', 'b', 'c'], []])
  }
  const { length } = chain.logs
  // Yet another device of alice's finds nothing to do and posts nothing, so the takeover doesn't
  // repeat itself on each new device.
  await testVault('alice', chain).sync()
  expect(chain.logs).toHaveLength(length)
})

test('who is to be removed from two folders is removed from both by the next sync', async () => {
  const { chain, alice, folder, invite } = await start()
  const [bob, trip] = [await invite('bob'), await alice.createFolder('Trip')]
  await letIn(alice, trip, bob)
  // Notes the wish to remove bob in each folder and leaves the rotations themselves to a later
  // sync.
  for (const id of [folder, trip]) await alice.noteRemoval(id, bob.me)
  // The noted removals have to survive a lock, too.
  const unlocked = relocked('alice', alice, chain)
  await unlocked.sync()
  expect(unlocked.folderList().map((one) => currentEpoch(one).members)).toEqual([[], []])
})

test('a member who was shared with twice stays removed, also when the other device comes back', async () => {
  const { chain, alice, folder, invite } = await start()
  const bob = await invite('bob')
  const laptop = testVault('alice', chain)
  await laptop.sync()
  // Three shares against one removal: the number of times somebody was shared with must not
  // outweigh the removal that came last.
  for (let again = 0; again < 3; again++) await laptop.share(folder, bob.card, 'write')
  await alice.revoke(folder, bob.me)
  // The laptop goes first, since it is the one that could put bob back.
  for (const vault of [laptop, alice]) {
    await vault.sync()
    expect(currentEpoch(folderOf(vault)).members).toEqual([])
  }
})

test.each([
  ['a removal', 'several tries to share'],
  ['a share', 'a removal'],
])('%s and, by a device that is offline, %s: the member stays removed', async (online) => {
  const { chain, alice, folder, invite } = await start()
  const bob = await invite('bob')
  // The laptop goes through `link` for looks as well as posts, so that it can be taken offline and
  // brought back by swapping both functions.
  const [link, offline] = [{ ...chain }, () => Promise.reject(new Error('offline'))]
  const laptop = testVault('alice', {
    ...chain,
    finalizedBlock: () => link.finalizedBlock(),
    post: (items) => link.post(items),
  })
  await laptop.sync()
  // Made after the laptop's last sync, so alice's device is ahead by a change the laptop hasn't
  // seen.
  await alice.renameFolder(folder, 'Ours')
  Object.assign(link, { finalizedBlock: offline, post: offline })
  const share = (rights: Rights) => () => laptop.share(folder, bob.card, rights)
  const isRemovedOnline = online === 'a removal'
  // Changing the rights on each try makes every one of the three a change of its own.
  const tries = isRemovedOnline
    ? [share('read'), share('write'), share('read')]
    : [() => laptop.revoke(folder, bob.me)]
  // Though each call fails, the wish behind it is kept: in the second case it is the laptop's
  // failed removal that wins in the end.
  for (const change of tries) await expect(change()).rejects.toThrow('offline')
  await (isRemovedOnline ? alice.revoke(folder, bob.me) : alice.share(folder, bob.card, 'read'))
  // Copies both working functions back at once, so the laptop is online again before its next
  // sync.
  Object.assign(link, chain)
  for (const device of [laptop, alice]) {
    await device.sync()
    expect(currentEpoch(folderOf(device)).members).toEqual([])
  }
})

test("after a removal that couldn't be announced, nothing is saved under the old key", async () => {
  const { chain, link, alice, folder, invite } = await start()
  const bob = await invite('bob')
  // Not even the announcement gets out, so the chain knows nothing of the removal and only alice's
  // device does.
  link.post = breakingAfter(chain, 0, false)
  await expect(alice.revoke(folder, bob.me)).rejects.toThrow('offline')
  // One post goes through, the announcement. The cutoff then fails, and with it the save that was
  // waiting for the new key.
  link.post = breakingAfter(chain, 1, false)
  await expect(alice.put(folder, { title: 'c' })).rejects.toThrow('offline')
  link.post = chain.post
  await alice.put(folder, { title: 'd' })
  await bob.sync()
  // The failed 'c' is nowhere, 'd' is saved under the new key, and bob reads neither of them.
  expect([titlesOf(alice), titlesOf(bob)]).toEqual([
    ['a', 'b', 'd'],
    ['a', 'b'],
  ])
})

test.each([0, 1])(
  'whoever is removed once more, by another device, as the first was cut off, reads nothing new (%i requests fail)',
  async (failing) => {
    const { chain, link, alice, folder, invite } = await start()
    const [bob, carol] = [await invite('bob'), await invite('carol')]
    // The laptop has to send bob the new key and finds his card on the chain.
    await bob.publishCard()
    const look = { failures: 0 }
    const laptop = testVault('alice', unsteady(chain, look))
    await laptop.sync()
    // The announcement and the cutoff get through, while bob's grant doesn't, so he is still
    // without the new key.
    link.post = breakingAfter(chain, 2, false)
    await expect(alice.revoke(folder, carol.me)).rejects.toThrow('offline')
    // With 1 the laptop starts its own removal before it can see that there is one already; with 0
    // it sees it at once.
    look.failures = failing
    await laptop.revoke(folder, carol.me)
    await bob.put(folder, { title: 'c' })
    for (const one of [carol, laptop]) await one.sync()
    // Bob's item reaches the laptop, so he was given the key that counts, and carol, who was
    // removed twice, can't read it.
    expect([titlesOf(carol), titlesOf(laptop)]).toEqual([
      ['a', 'b'],
      ['a', 'b', 'c'],
    ])
  },
)

test("a save after a removal that couldn't be announced waits for the new key only, not for every item", async () => {
  const { chain, link, alice, folder, invite } = await start()
  const bob = await invite('bob')
  link.post = breakingAfter(chain, 0, false)
  await expect(alice.revoke(folder, bob.me)).rejects.toThrow('offline')
  // Counts from the retry, as the failed announcement belonged to the earlier hook.
  let posts = 0
  // The announcement and the cutoff; then an item.
  link.post = (items) => (++posts === 3 ? new Promise<never>(() => undefined) : chain.post(items))
  await alice.put(folder, { title: 'c' })
  expect(titlesOf(alice)).toEqual(['a', 'b', 'c'])
})

test('a removal that was cut off goes on, though another folder is still being shared', async () => {
  const { chain, link, alice, folder, invite } = await start()
  const [bob, carol] = [await invite('bob'), testVault('carol', chain)]
  const work = await alice.createFolder('Work')
  // Two posts in all: the announcement and the cutoff of the new share. The removal in the other
  // folder then fails at its very first post.
  link.post = breakingAfter(chain, 2, false)
  await expect(alice.share(work, carol.card, 'write')).rejects.toThrow('offline')
  await expect(alice.revoke(folder, bob.me)).rejects.toThrow('offline')
  const inbox = inboxBucket(carol.card, monthOf(NOW))
  // Posts to carol's inbox hang for good, so the share of 'Work' can't get past its grant.
  link.post = (items) =>
    items[0]?.bucket === inbox ? new Promise<never>(() => undefined) : chain.post(items)
  // Not awaited, because this sync can't end while the grant hangs.
  void alice.sync()
  // The removal has finished as soon as 'Work' is the one folder left. Rotations handled strictly
  // one after another would get stuck behind it.
  await vi.waitFor(() => expect(alice.unfinishedRotations().map((one) => one.folder)).toEqual([work]))
})

// Losing the right to write must cut bob off from the same moment as losing access does.
test.each<[string, (alice: KovraVault, folder: string, bob: KovraVault) => Promise<void>]>([
  ['is removed', (alice, folder, bob) => alice.revoke(folder, bob.me)],
  ['may only read from now on', (alice, folder, bob) => alice.share(folder, bob.card, 'read')],
])(
  'who %s writes nothing that counts from the announcement on, if the device that made it is gone, too',
  async (_, change) => {
    const { chain, link, alice, folder, ids, invite } = await start()
    const [bob, carol] = [await invite('bob'), await invite('carol')]
    for (const one of [alice, bob, carol]) await one.publishCard()
    await bob.sync()
    // The announcement alone: no cutoff tells anybody yet where the older key ends.
    link.post = breakingAfter(chain, 1, false)
    await expect(change(alice, folder, bob)).rejects.toThrow('offline')
    // Written after the announcement by somebody it takes the right from, so it doesn't count,
    // though the old key is still in use.
    await bob.put(folder, { password: 'forged' }, ids[0])
    // Carol writes under that same old key at that same time, and hers does count: the
    // announcement takes nothing from her.
    await carol.put(folder, { password: 'p' }, ids[1])
    const laptop = testVault('alice', chain)
    await laptop.sync()
    // This one would carry the forged password over, into the new key.
    await laptop.put(folder, { notes: 'n' }, ids[0])
    // Enough blocks for the laptop to take over from the device that is gone.
    for (let block = 0; block < 1500; block++) await chain.post([])
    // The laptop comes before and after carol: it finishes the rotation that she follows, then
    // reads what she may have posted in turn.
    for (const vault of [laptop, carol, laptop]) await vault.sync()
    for (const vault of [laptop, carol])
      expect(vault.list().map(({ entry }) => [entry.password, entry.notes])).toEqual([
        ['', 'n'],
        ['p', ''],
      ])
  },
)

test('what was saved too late is not written again under a key that somebody removed holds', async () => {
  const { chain, alice, folder } = await start()
  const link = { post: chain.post }
  const laptop = testVault('alice', { ...chain, post: (items) => link.post(items) })
  await laptop.sync()
  const bob = testVault('bob', chain)
  await alice.publishCard()
  // The height before the share, used below to show the laptop the chain as it was then.
  const unseen = await chain.finalizedBlock()
  await alice.share(folder, bob.card, 'write')
  // Holds back as many blocks as the share took, so the laptop saves 'c' under a key that it can't
  // know to be closed.
  chain.unfinal = (await chain.finalizedBlock()) - unseen
  await laptop.put(folder, { title: 'c' })
  chain.unfinal = 0
  await bob.sync()
  await bob.acceptGrant(offerTo(bob), alice.card)
  const failingOnce = () => {
    const fails = [true]
    // `fails` holds one `true`: the first `pop` takes it and rejects, later ones give undefined
    // and let the post through.
    link.post = (items) => (fails.pop() ? Promise.reject(new Error('offline')) : chain.post(items))
  }
  failingOnce()
  // The laptop now knows of both its late save and the removal it has to make, with neither of
  // them on the chain.
  await expect(laptop.revoke(folder, bob.me)).rejects.toThrow('offline')
  // One more failure, at the next sync's first post. Even then the late save mustn't go out under
  // the key bob holds.
  failingOnce()
  await laptop.sync()
  await laptop.sync()
  for (const vault of [bob, alice]) await vault.sync()
  // 'c' was written again under the key that follows bob's removal, so alice reads it and bob
  // doesn't.
  expect([titlesOf(bob), titlesOf(alice)]).toEqual([
    ['a', 'b'],
    ['a', 'b', 'c'],
  ])
})

test('a save under a key that another device has just closed is written again', async () => {
  const { chain, alice, folder, ids, invite } = await start()
  let laptop = testVault('alice', chain)
  await laptop.sync()
  // Closes the epoch that the laptop still takes for the current one, so its three saves below
  // come too late.
  const bob = await invite('bob')
  await laptop.put(folder, { title: 'a, edited' }, ids[0])
  await laptop.put(folder, { title: 'b, edited first' }, ids[1])
  await laptop.put(folder, { title: 'c' })
  // Later than the laptop's edit of the same item, and under the new key. The laptop's copy
  // mustn't overwrite it when it is written again.
  await bob.put(folder, { title: 'b, edited last' }, ids[1])
  await bob.publishCard()
  // The laptop learns here that its saves were too late, but can't post them again, so they have
  // to last through the lock.
  await laptop.sync({ chain: { ...chain, post: breakingAfter(chain, 0, false) } })
  laptop = relocked('alice', laptop, chain)
  for (const vault of [laptop, alice, bob]) {
    await vault.sync()
    // Two of the late saves are carried over, and 'b' keeps bob's title, because his edit was the
    // later one.
    expect(titlesOf(vault)).toEqual(['a, edited', 'b, edited last', 'c'])
  }
})

test.each([
  { kind: 'private', saves: ['last'] },
  { kind: 'shared', saves: ['first', 'last'] },
])(
  'saves that landed too late in a $kind folder are found again when the device that made them is gone',
  async ({ kind, saves }) => {
    const { chain, alice, folder, ids, invite } = await start()
    const guests = ['carol', 'dora']
    const lost = testVault('alice', {
      ...chain,
      post: async (items) => {
        // Each of this device's first two posts waits until another guest is let in, so a key
        // change comes between its decision to save and the save's arrival.
        const guest = guests.shift()
        if (guest) await invite(guest)
        return chain.post(items)
      },
    })
    if (kind === 'shared') await invite('bob')
    await lost.sync()
    for (const password of saves) await lost.put(folder, { password }, ids[0])
    // An edit of another field by the device that is left, to be merged with the late password and
    // not to replace it.
    await alice.put(folder, { username: 'ann' }, ids[0])
    // `lost` never syncs again, so both a new device and alice's old one have to find the late
    // saves on the chain by themselves.
    for (const vault of [testVault('alice', chain), alice]) {
      await vault.sync()
      expect(vault.list()[0]?.entry).toMatchObject({ title: 'a', username: 'ann', password: 'last' })
    }
  },
)

test("what a member's device writes again undoes nothing that their other one has saved meanwhile", async () => {
  const { chain, link, alice, folder, invite } = await start()
  await alice.publishCard()
  const phone = await invite('bob')
  // Caps what the laptop sees: Infinity shows it everything, a fixed height freezes it there.
  let seen = Infinity
  const laptop = testVault('bob', {
    ...chain,
    finalizedBlock: async () => Math.min(seen, await chain.finalizedBlock()),
  })
  // Stops after the cutoff, so the old key is closed while bob's devices have no grant for the new
  // one.
  link.post = breakingAfter(chain, 2, false)
  await expect(alice.share(folder, keysOf('carol'), 'read')).rejects.toThrow('offline')
  link.post = chain.post
  // Under a key that is already closed, which bob can't know yet.
  const id = await phone.put(folder, { title: 'c' })
  await laptop.sync()
  // From here on the laptop sees nothing new, neither alice's key nor what the phone does.
  seen = await chain.finalizedBlock()
  await alice.sync()
  for (const title of ['d', 'e']) await alice.put(folder, { title })
  // The phone gets the new key and writes 'c' again, which the frozen laptop can't see.
  await phone.sync()
  // The laptop adds a password to what it believes is the latest version of the item.
  await laptop.put(folder, { password: 'p' }, id)
  seen = Infinity
  for (const vault of [laptop, phone, alice]) {
    await vault.sync()
    // Both the title and the password survive, whichever of bob's devices wrote its copy last.
    expect(vault.list().find((item) => item.id === id)?.entry).toMatchObject({ title: 'c', password: 'p' })
  }
})

test('two devices that are cut off while they close a key tell everybody the same end', async () => {
  const { chain, link, alice: phone, folder, invite } = await start()
  const bob = await invite('bob')
  for (const one of [phone, bob, testVault('carol', chain)]) await one.publishCard()
  // The phone announces epoch 2 and is cut off before it can say where epoch 1 ends.
  link.post = breakingAfter(chain, 1, false)
  await expect(phone.share(folder, keysOf('carol'), 'read')).rejects.toThrow('offline')
  link.post = chain.post
  // Lands after that announcement and under the old key, so whether it counts depends on the end
  // that is told.
  await bob.put(folder, { title: 'c' })
  // An announcement, a cutoff and three grants.
  const laptop = testVault('alice', { ...chain, post: breakingAfter(chain, 5, false) })
  await laptop.sync()
  // The laptop tells the end in a rotation of its own and hands out the keys, then fails at the
  // first item.
  await expect(laptop.share(folder, keysOf('dave'), 'read')).rejects.toThrow('offline')
  // Brings the phone back with its half-finished work. Had it told another end than the laptop,
  // 'c' would count for some and not for others.
  await phone.renameFolder(folder, 'Home')
  for (const vault of [bob, phone, laptop, bob]) {
    await vault.sync()
    expect(titlesOf(vault)).toEqual(['a', 'b', 'c'])
  }
})

test.each([0, 4])(
  'a change of members over a node that is %i blocks behind costs no save',
  async (behind) => {
    const { chain, alice, folder, invite } = await start()
    const bob = await invite('bob')
    await bob.publishCard()
    // Alice syncs before bob saves, so she starts the share without having read 'c'.
    await alice.sync()
    await bob.put(folder, { title: 'c' })
    // The share works out the end of the old key over a node that lags by this many blocks. Bob's
    // save just before must still fall within it.
    chain.uncounted = behind
    await alice.share(folder, keysOf('carol'), 'read')
    chain.uncounted = 0
    for (const vault of [alice, bob, testVault('alice', chain)]) {
      await vault.sync()
      expect(titlesOf(vault)).toEqual(['a', 'b', 'c'])
    }
  },
)

test('an edit of an item whose save has just turned out to be too late changes nothing else of it', async () => {
  const { chain, link, alice, folder, invite } = await start()
  const bob = await invite('bob')
  await bob.publishCard()
  link.post = breakingAfter(chain, 1, false)
  await expect(alice.share(folder, keysOf('carol'), 'read')).rejects.toThrow('offline')
  link.post = chain.post
  // The folder's new epoch is announced already, so this save under the old key comes too late,
  // though the laptop shows it.
  const id = await bob.put(folder, { title: 'c', notes: 'old' })
  const laptop = testVault('alice', chain)
  await laptop.sync()
  // The item as the person at the laptop saw it when they began to edit.
  const shown = laptop.list().find((item) => item.id === id)?.entry ?? assert.fail()
  await bob.put(folder, { notes: 'new' }, id)
  await alice.sync()
  // Passes the whole entry together with what was shown. Compared with that, the password alone
  // has changed, so the old notes in it don't undo bob's new ones.
  await laptop.put(folder, { ...shown, password: 'p' }, id, shown)
  for (const vault of [bob, alice, laptop]) {
    await vault.sync()
    const item = vault.list().find((one) => one.id === id)?.entry
    expect(item).toMatchObject({ title: 'c', password: 'p', notes: 'new' })
  }
})

test.each([
  ['a share', 'a removal', 'removed meanwhile'],
  ['a removal', 'a share', "didn't settle"],
  ['a share', 'one that gives less', "didn't settle"],
])(
  '%s that meets %s by another device, unread until then, is not called done',
  async (what, other, failure) => {
    const { chain, alice, folder, invite } = await start()
    const bob = await invite('bob')
    const broken = { reads: 0 }
    // Counts down like `unsteady` does: set to 1, one look fails and the next works.
    const finalizedBlock = () =>
      broken.reads-- > 0 ? Promise.reject(new Error('offline')) : chain.finalizedBlock()
    const laptop = testVault('alice', { ...chain, finalizedBlock })
    await laptop.sync()
    await (other === 'one that gives less'
      ? alice.share(folder, bob.card, 'read')
      : alice.revoke(folder, bob.me))
    // Makes alice's share newer than her removal, so the laptop's removal meets a share it hasn't
    // read.
    if (what === 'a removal') await alice.share(folder, bob.card, 'write')
    const change = () =>
      what === 'a removal' ? laptop.revoke(folder, bob.me) : laptop.share(folder, bob.card, 'write')
    broken.reads = 1
    // The laptop acts on what it knew, then learns that the other device wanted something else. It
    // says so and doesn't report success.
    await expect(change()).rejects.toThrow(failure)
    // The same call again, now made in knowledge of the other change, goes through and decides.
    await change()
    expect(currentEpoch(folderOf(laptop)).members).toHaveLength(what === 'a removal' ? 0 : 1)
  },
)

// The two cases differ in whether bob was a member when he deleted the item: a removed one has no
// say in it, while one who just hadn't heard of the new key has.
test.each([
  ['while they were removed stays with the others once they are back', true],
  ['as the key changed is gone for everybody', false],
])('what a member deletes %s', async (_, isRemoved) => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  await bob.publishCard()
  if (isRemoved) await alice.revoke(folder, bob.me)
  else {
    // Announced but not closed, and bob has had no grant, so he deletes under the old key in good
    // faith.
    link.post = breakingAfter(chain, 1, false)
    await alice.share(folder, keysOf('carol'), 'read').catch(() => undefined)
    link.post = chain.post
  }
  await bob.remove(folder, ids[0])
  await bob.put(folder, { title: 'c' })
  if (isRemoved) await alice.share(folder, bob.card, 'write')
  // Alice syncs both before and after bob, to pick up what he writes again under the new key. The
  // new device checks that nothing depends on alice's memory.
  for (const vault of [alice, bob, alice, testVault('alice', chain)]) await vault.sync()
  // 'c' is kept in both cases: what bob adds while he is away is taken in later, unlike what he
  // deletes.
  for (const vault of [alice, bob]) expect(titlesOf(vault)).toEqual(isRemoved ? ['a', 'b', 'c'] : ['b', 'c'])
})

test.each<Rights>(['read', 'write'])(
  'what was deleted while a member was removed is gone for them, too, once they may %s again',
  async (rights) => {
    const { chain, alice, folder, ids, invite } = await start()
    const bob = await invite('bob')
    await alice.revoke(folder, bob.me)
    await alice.remove(folder, ids[0])
    // Created and deleted while bob was away. He never had it, so its deletion needn't be told to
    // him.
    await alice.remove(folder, await alice.put(folder, { title: 'c' }))
    const { length } = chain.logs
    await alice.share(folder, bob.card, rights)
    // An announcement, a cutoff, the key, the item that is left and the one deletion that bob has to hear of.
    expect(chain.logs.length - length).toBe(5)
    await bob.sync()
    // He had read 'a' before his removal and would go on showing it, had its deletion not been
    // sent along with the new key.
    expect(titlesOf(bob)).toEqual(['b'])
  },
)

test('what was deleted during a share that is called off is gone for the other members, too', async () => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const [bob, carol] = [await invite('bob'), testVault('carol', chain)]
  // The announcement and the cutoff are out, so bob is a member of an epoch whose key he hasn't
  // got.
  link.post = breakingAfter(chain, 2, false)
  await expect(alice.share(folder, carol.card, 'read')).rejects.toThrow('offline')
  link.post = chain.post
  // Deleted under the new key, which the removal below then replaces before bob has had it.
  await alice.remove(folder, ids[0])
  await alice.revoke(folder, carol.me)
  await bob.sync()
  // Bob follows to the latest key and hears of the deletion there, although he never had the one
  // it was made under.
  expect(titlesOf(bob)).toEqual(['b'])
  const { length } = chain.logs
  await alice.share(folder, carol.card, 'read')
  // An announcement, a cutoff, two keys and the item that is left: everybody has heard of the deletion.
  expect(chain.logs.length - length).toBe(5)
})

test('what one device deletes while another one shares the folder is gone for the new member, too', async () => {
  const { chain, alice, folder, ids } = await start()
  const [laptop, bob] = [testVault('alice', chain), testVault('bob', chain)]
  await laptop.sync()
  // Far more blocks than there are, so neither device sees anything of what the other does until
  // this is set back.
  chain.unfinal = 1000
  await laptop.remove(folder, ids[0])
  await alice.share(folder, bob.card, 'read')
  chain.unfinal = 0
  for (let block = 0; block < 1500; block++) await chain.post([])
  // The first round lets each device learn what the other did and put it right.
  for (const device of [alice, laptop]) await device.sync()
  const { length } = chain.logs
  // The second round must post nothing, or the two devices would go on answering each other for
  // ever.
  for (const device of [alice, laptop]) await device.sync()
  expect(chain.logs).toHaveLength(length)
  await bob.sync()
  await bob.acceptGrant(offerTo(bob), alice.card)
  await bob.sync()
  // Accepts a key made by a device that didn't know of the deletion, and still doesn't get 'a'.
  expect(titlesOf(bob)).toEqual(['b'])
})

test.each([
  ['older', 'read', 0],
  ['newer', 'read', 0],
  ['older', 'not read', 3],
  ['newer', 'not read', 3],
])(
  'who is removed writes nothing that counts for a member whose first device accepted the %s key, %s by the second',
  async (first, _, unfinal) => {
    const { chain, alice, folder, ids, invite } = await start()
    const bob = await invite('bob')
    for (const one of [alice, bob]) await one.publishCard()
    // Two devices of carol's vault, so a share with the phone's card reaches both.
    const [phone, laptop] = [testVault('carol', chain), testVault('carol', chain)]
    await alice.share(folder, phone.card, 'write')
    // The phone has read the offer from before bob's removal, while the laptop syncs after it and
    // finds the newer one.
    await phone.sync()
    await alice.revoke(folder, bob.me)
    await laptop.sync()
    const devices = first === 'older' ? [phone, laptop] : [laptop, phone]
    // Hides the last few blocks, so the second device accepts its offer without knowing that the
    // first one has accepted another.
    chain.unfinal = unfinal
    for (const device of devices) await device.acceptGrant(offerTo(device), alice.card)
    chain.unfinal = 0
    // Sealed with bob's older key, which one of carol's devices was offered as the current one.
    await bob.put(folder, { password: 'forged' }, ids[0])
    // The new device has no offers in memory and goes by what the other two recorded on the chain.
    for (const device of [...devices, testVault('carol', chain)]) {
      await device.sync()
      expect(device.list().map(({ entry }) => entry.password)).toEqual(['', ''])
    }
  },
)

// The phone accepts 'read' and the laptop the older 'write'. With 9 blocks held back, the laptop
// can't see the phone's choice as it accepts.
test.each([0, 9])(
  'a device that accepts an older offer, unaware of the newer one, claims no right that was taken back (%i blocks behind)',
  async (behind) => {
    const { chain, alice, folder } = await start()
    await alice.publishCard()
    const laptop = testVault('bob', chain)
    await alice.share(folder, laptop.card, 'write')
    await laptop.sync()
    await alice.share(folder, laptop.card, 'read')
    const phone = testVault('bob', chain)
    await phone.sync()
    await phone.acceptGrant(offerTo(phone), alice.card)
    await laptop.createFolder('Home')
    chain.unfinal = behind
    await laptop.acceptGrant(offerTo(laptop), alice.card)
    chain.unfinal = 0
    for (const device of [laptop, phone]) {
      await device.sync()
      // The later right counts on both devices, also on the one whose own offer said 'write'.
      await expect(device.put(folder, {})).rejects.toThrow('this folder is read-only for you')
    }
  },
)

test('what a member has saved while they were removed is in a folder of their own if they may only read now', async () => {
  const { chain, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  for (const vault of [alice, bob]) await vault.publishCard()
  const home = await bob.createFolder('Personal')
  await alice.revoke(folder, bob.me)
  // Bob edits and adds with the key he still has; the others won't count any of it.
  await bob.put(folder, { password: 'p' }, ids[0])
  const [kept, dropped] = [await bob.put(folder, { title: 'c' }), await bob.put(folder, { title: 'd' })]
  await alice.share(folder, bob.card, 'read')
  await bob.sync()
  // With 'read' his changes can't go back into the folder, so they come into his private one: the
  // edited item under its old id, and the two new ones.
  expect(bob.list(home).map(({ id }) => id)).toEqual([ids[0], kept, dropped])
  // Removed from his own folder, to check below that no device brings it home a second time.
  await bob.remove(home, dropped)
  for (const vault of [bob, testVault('bob', chain), alice]) {
    await vault.sync()
    // The folder itself is untouched for everybody: the password that bob set while he was away
    // isn't in it.
    expect(vault.list(folder).map(({ entry }) => [entry.title, entry.password])).toEqual([
      ['a', ''],
      ['b', ''],
    ])
    // Alice doesn't know bob's private folder, so her list of it is empty.
    const own =
      vault === alice
        ? []
        : [
            ['a', 'p'],
            ['c', ''],
          ]
    expect(vault.list(home).map(({ entry }) => [entry.title, entry.password])).toEqual(own)
  }
})

test('what came home from a folder stays there when its member may write again, also for a restored device', async () => {
  const { chain, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  for (const vault of [alice, bob]) await vault.publishCard()
  const home = await bob.createFolder('Personal')
  await alice.revoke(folder, bob.me)
  const id = await bob.put(folder, { title: 'c' })
  await bob.put(folder, { notes: 'n' }, id)
  await bob.put(folder, { password: 'p' }, ids[0])
  await alice.share(folder, bob.card, 'read')
  // Takes what bob saved while he was away into 'Personal'.
  await bob.sync()
  await bob.remove(home, id)
  // Now he could write it into the folder after all, but it has found its place and mustn't turn
  // up in both.
  await alice.share(folder, bob.card, 'write')
  const restored = testVault('bob', chain)
  // The restored device syncs twice, so that anything it wrongly wrote again in the first round
  // would show.
  for (const vault of [bob, restored, restored, alice]) await vault.sync()
  // 'c' came home and was deleted there, and a device that finds the old saves on the chain
  // doesn't revive it.
  expect(restored.list(home).map(({ entry }) => [entry.title, entry.password])).toEqual([['a', 'p']])
  expect(alice.list().map(({ entry }) => [entry.title, entry.password])).toEqual([
    ['a', ''],
    ['b', ''],
  ])
})

test.each([
  { first: 'the other one', more: [] },
  { first: 'the one that is lost then', more: ['d'] },
])(
  'what a member saves while they are removed is not lost with the device that did, if $first hears first that they are back',
  async ({ more }) => {
    const { chain, alice, folder, invite } = await start()
    // Both are devices of bob's, and the phone is the one that will be lost.
    const [phone, computer] = [await invite('bob'), testVault('bob', chain)]
    for (const vault of [alice, phone]) await vault.publishCard()
    await computer.sync()
    await alice.revoke(folder, phone.me)
    // The computer learns of the removal, but not of the item that the phone saves after it.
    await computer.sync()
    await phone.put(folder, { title: 'c' })
    await alice.share(folder, phone.card, 'write')
    // In the second case this save makes the phone hear first that bob is back; in the first the
    // phone does nothing more.
    for (const title of more) await phone.put(folder, { title })
    // The phone is left out from here on, so 'c' has to reach the folder through the computer.
    for (const vault of [computer, alice]) await vault.sync()
    for (const vault of [computer, alice]) expect(titlesOf(vault)).toEqual(['a', 'b', 'c', ...more])
  },
)

test('what a member deletes while they may only read already is not deleted later by a restored device', async () => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  for (const vault of [alice, bob]) await vault.publishCard()
  // The new key is announced, and hasn't reached him.
  link.post = breakingAfter(chain, 2, false)
  // The announced epoch lets bob only read from now on.
  await expect(alice.share(folder, bob.card, 'read')).rejects.toThrow('offline')
  // He doesn't know yet that he may only read, and deletes with the old key.
  await bob.remove(folder, ids[0])
  link.post = chain.post
  for (const vault of [alice, bob]) await vault.sync()
  // The item is back in his list, since the deletion came after he had lost the right to make it.
  expect(titlesOf(bob)).toEqual(['a', 'b'])
  await alice.share(folder, bob.card, 'write')
  const restored = testVault('bob', chain)
  // With the right restored, a new device that finds the old deletion might repeat it. Syncing it
  // twice would bring that out.
  for (const vault of [bob, restored, restored, alice]) await vault.sync()
  expect(titlesOf(alice)).toEqual(['a', 'b'])
})

test('what a member deletes as it is moved away, and their key has ended, is not deleted by a restored device once it is back', async () => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const [bob, home] = [await invite('bob'), await alice.createFolder('Home')]
  for (const vault of [alice, bob]) await vault.publishCard()
  // The old key is closed and bob has no new one, so what he does next comes too late under it.
  link.post = breakingAfter(chain, 2, false)
  await expect(alice.share(folder, keysOf('carol'), 'read')).rejects.toThrow('offline')
  for (const title of ['c', 'd']) await bob.put(folder, { title })
  for (const id of ids) await bob.remove(folder, id)
  link.post = chain.post
  // Alice takes 'a' home while bob's deletion of it is still waiting to be written again.
  await alice.move(folder, ids[0], home, {})
  for (const vault of [alice, bob, alice]) await vault.sync()
  // 'b' is gone for both and his two new items are kept, but alice has her 'a' at home.
  expect([titlesOf(bob), titlesOf(alice)]).toEqual([
    ['c', 'd'],
    ['a', 'c', 'd'],
  ])
  // Once 'a' is back in the folder, bob's old deletion fits it again, and his restored device
  // mustn't apply it.
  await alice.move(home, ids[0], folder, {})
  const restored = testVault('bob', chain)
  for (const vault of [restored, restored, alice]) await vault.sync()
  expect([titlesOf(restored), titlesOf(alice)]).toEqual([
    ['a', 'c', 'd'],
    ['a', 'c', 'd'],
  ])
})

test('what a removed member has saved waits, through a lock, until they have a private folder', async () => {
  const { chain, alice, folder, invite } = await start()
  let bob = await invite('bob')
  for (const vault of [alice, bob]) await vault.publishCard()
  // The only folder bob owns is shared with alice, so there is no private place for his late save.
  await bob.share(await bob.createFolder('Ours'), alice.card, 'read')
  await alice.revoke(folder, bob.me)
  await bob.put(folder, { title: 'c' })
  await alice.share(folder, bob.card, 'read')
  await bob.sync()
  // While it waits, 'c' is in no list: neither in the folder, where he may only read, nor in the
  // one that alice reads.
  expect(titlesOf(bob)).toEqual(['a', 'b'])
  // What waits has to be part of what the lock stores, or it would be lost here.
  bob = relocked('bob', bob, chain)
  const home = await bob.createFolder('Personal')
  await bob.sync()
  expect(bob.list(home).map(({ entry }) => entry.title)).toEqual(['c'])
})

test('an item that a member has moved there while they were removed comes home as it was last', async () => {
  const { alice, folder, invite } = await start()
  const bob = await invite('bob')
  for (const vault of [alice, bob]) await vault.publishCard()
  const home = await bob.createFolder('Personal')
  const id = await bob.put(home, { title: 'c' })
  // Gives the copy at home several revisions, so the shorter history in the folder mustn't lose to
  // it when the item returns.
  for (const password of ['1', '2', '3', '4', '5']) await bob.put(home, { password }, id)
  const unchanged = await bob.put(home, { title: 'd' })
  await alice.revoke(folder, bob.me)
  // Bob doesn't know of his removal, so for him this is an ordinary move out of 'Personal'.
  for (const one of [id, unchanged]) await bob.move(home, one, folder, {})
  await bob.put(folder, { password: 'new' }, id)
  await alice.share(folder, bob.card, 'read')
  await bob.sync()
  // 'c' returns with the password it got after the move, and 'd', which wasn't touched there,
  // returns as well.
  expect(bob.list(home).map(({ entry }) => [entry.title, entry.password])).toEqual([
    ['c', 'new'],
    ['d', ''],
  ])
})

test.each(['alice', 'bob'])(
  'of two new passwords for one item, while a member was removed, the later one counts, as by %s',
  async (last) => {
    const { alice, folder, ids, invite } = await start()
    const bob = await invite('bob')
    await alice.revoke(folder, bob.me)
    // `second` is whoever should win: with 'bob', alice saves first and bob last.
    const [first, second] = last === 'bob' ? [alice, bob] : [bob, alice]
    // Whoever saves more is ahead by revisions.
    for (const notes of ['1', '2', '3', '4']) await first.put(folder, { notes }, ids[1])
    await first.put(folder, { password: 'old' }, ids[0])
    // One save against five on each side shows that time decides here, not the number of
    // revisions.
    await second.put(folder, { password: 'new' }, ids[0])
    await bob.publishCard()
    await alice.share(folder, bob.card, 'write')
    // Bob writes his changes again under the new key, alice takes them in, and bob's second sync
    // reads her result.
    for (const vault of [bob, alice, bob]) await vault.sync()
    for (const vault of [alice, bob]) expect(vault.list()[0]?.entry.password).toBe('new')
  },
)

test("a member's edit during a rotation is not overwritten by the copy of the item", async () => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  link.post = async (items) => {
    const posted = await chain.post(items)
    // Bob's inbox is written to when the grants go out, before the items are copied, so his edit
    // falls between alice's reading of the item and her copy of it.
    if (items[0]?.bucket === inboxBucket(bob.card, monthOf(NOW)))
      await bob.put(folder, { title: 'edited' }, ids[1])
    return posted
  }
  await alice.share(folder, keysOf('carol'), 'read')
  await alice.sync()
  expect(titlesOf(alice)).toEqual(['a', 'edited'])
})

test("what a member saves as the key changes isn't lost, though its owner moves the item away before they know", async () => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const [bob, home] = [await invite('bob'), await alice.createFolder('Home')]
  let posts = 0
  link.post = async (items) => {
    const posted = await chain.post(items)
    // `posts++ === 0` holds for the first post alone, the announcement. Bob's save lands right
    // behind it, under the key that is being replaced.
    if (posts++ === 0) await bob.put(folder, { password: 'new' }, ids[1])
    return posted
  }
  await alice.share(folder, keysOf('carol'), 'read')
  // Alice moves 'b' without having synced since, so she doesn't know of bob's password.
  await alice.move(folder, ids[1], home, {})
  for (const vault of [bob, alice]) {
    await vault.sync()
    // The folder has 'b' again with bob's change: his save outlasts a move that was made without
    // knowing of it.
    expect(vault.list(folder).map(({ entry }) => entry.title + entry.password)).toEqual(['a', 'bnew'])
  }
})

test('a move takes along what the member had saved while they were removed, or fails', async () => {
  const { chain, alice, folder, ids, invite } = await start()
  await alice.publishCard()
  const laptop = await invite('bob')
  let posts = 0
  // The first one is the new key's record, the second one the save that came too late.
  const post: typeof chain.post = (items) =>
    ++posts === 2 ? Promise.reject(new Error('offline')) : chain.post(items)
  const phone = testVault('bob', { ...chain, post })
  const home = await laptop.createFolder('Home')
  await phone.sync()
  await alice.revoke(folder, laptop.me)
  // Saved by bob's other device while he was removed, so the phone has to find it on the chain.
  await laptop.put(folder, { password: 'new' }, ids[0])
  await alice.share(folder, laptop.card, 'write')
  await alice.revoke(folder, laptop.me)

  const move = () => phone.move(folder, ids[0], home, {})
  // Tries once more if the first move fails. Both ways are fine, as long as a move that succeeds
  // doesn't leave the new password behind.
  await move().catch(move)
  await alice.share(folder, laptop.card, 'write')
  await phone.sync()
  // Checks the copy in the private folder, the one that bob keeps whatever happens to his
  // membership.
  expect(phone.list(home).map(({ entry }) => entry.password)).toEqual(['new'])
})

test('an item that is moved away while its folder gets a new key is in no copy there', async () => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const [bob, home] = [await invite('bob'), await alice.createFolder('Home')]
  const laptop = testVault('alice', chain)
  await laptop.sync()
  link.post = async (items) => {
    const posted = await chain.post(items)
    // The laptop takes 'b' out after the grant for bob and before the items are copied. It posts
    // straight to the chain, so this hook doesn't call itself.
    if (items[0]?.bucket === inboxBucket(bob.card, monthOf(NOW))) await laptop.move(folder, ids[1], home, {})
    return posted
  }
  await alice.share(folder, keysOf('carol'), 'read')
  for (const vault of [alice, bob]) await vault.sync()
  // Had alice's device copied the list it started with, 'b' would be in the folder again, and bob
  // would read it under the new key.
  expect([alice.list(folder).length, alice.list(home).length, titlesOf(bob)]).toEqual([1, 1, ['a']])
})

test("what one device takes out of a shared folder isn't put back by another that edits it before its next sync", async () => {
  const { chain, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  const home = await alice.createFolder('Personal')
  let reads = Infinity
  // Allows that many looks and then fails. Infinity stays Infinity when it is lowered, so it never
  // runs out.
  const finalizedBlock = () => (reads-- > 0 ? chain.finalizedBlock() : Promise.reject(new Error('offline')))
  const phone = testVault('alice', { ...chain, finalizedBlock })
  await phone.sync()
  // The entry as the phone's person saw it, before the other device moved it.
  const before = phone.list()[0]?.entry
  // From here the phone is behind: 'a' is at home and 'b' is deleted, and it still lists both in
  // the shared folder.
  await alice.move(folder, ids[0], home, {})
  await alice.remove(folder, ids[1])
  // It hears that the item has gone, and not yet where.
  reads = 1
  const save = () => phone.put(folder, { password: 'hers alone' }, ids[0], before)
  // Failing is the right answer while the phone can't tell where the item went, as saving would
  // show the password to bob.
  await expect(save()).rejects.toThrow('offline')
  reads = Infinity
  // With the chain readable, the same edit follows the item to its private folder.
  await save()
  // Deleted, not taken home: an edit brings it back for everybody.
  await phone.put(folder, { password: 'new' }, ids[1])
  await bob.sync()
  // Bob sees the revived 'b' and never gets the private password.
  expect(titlesOf(bob)).toEqual(['b'])
  for (const vault of [alice, phone]) {
    await vault.sync()
    expect(vault.list()).toMatchObject([
      { folder: home, entry: { title: 'a', password: 'hers alone' } },
      { folder, entry: { title: 'b', password: 'new' } },
    ])
  }
})

// The folder is read by bob and carol. 'Couple' has bob alone in the first case, which is fewer of
// the same people, and dave in the second, who never had the item.
test.each([
  { to: 'fewer people', isDaves: false, bobs: ['Couple'], carols: [] },
  { to: 'people who never read it', isDaves: true, bobs: ['Family'], carols: ['Family'] },
])('an edit goes after an item that was moved to fewer people, never to others: $to', async (its) => {
  const { chain, alice, folder, ids, invite } = await start()
  const [bob, carol] = [await invite('bob'), await invite('carol')]
  const couple = await alice.createFolder('Couple')
  await letIn(alice, couple, its.isDaves ? testVault('dave', chain) : bob, 'write')
  const phone = testVault('alice', chain)
  await phone.sync()
  await alice.move(folder, ids[0], couple, {})
  // The phone hasn't synced since the move, so it saves to where the item used to be.
  await phone.put(folder, { password: 'new' }, ids[0])
  const placesOf = async (vault: KovraVault) => {
    await vault.sync()
    const places = vault.list().filter(({ entry }) => entry.password === 'new')
    return places.map((item) => vault.folderList().find(({ id }) => id === item.folder)?.name)
  }
  // With bob in 'Couple' the edit goes there and carol doesn't see it. With dave it stays in
  // 'Family', where both can read it.
  expect([await placesOf(bob), await placesOf(carol)]).toEqual([its.bobs, its.carols])
})

test('an item that two devices move at once, to different folders, has one copy', async () => {
  const { chain, alice, folder, ids } = await start()
  const [home, work] = [await alice.createFolder('Home'), await alice.createFolder('Work')]
  const phone = testVault('alice', chain)
  await phone.sync()
  await alice.move(folder, ids[0], home, { notes: 'n' })
  // The phone still sees the item in the shared folder, so it moves it from there without knowing
  // of 'Home'.
  await phone.move(folder, ids[0], work, { password: 'p' })
  const entry = { title: 'a', notes: 'n', password: 'p' }
  // One copy, in the folder of the later move, with the notes of the first move and the password
  // of the second.
  expect(phone.list().filter(({ id }) => id === ids[0])).toMatchObject([{ folder: work, entry }])
})

test('a new item goes to the members of a folder only once its person knows that another device has shared it', async () => {
  const { chain, alice, folder, invite } = await start()
  const phone = testVault('alice', chain)
  await phone.sync()
  const bob = await invite('bob')
  await alice.put(folder, { title: 'c' })
  const restored = testVault('alice', chain)
  await restored.sync()
  // This device has known the folder as shared from its first sync, so there is nothing to ask its
  // person about.
  await restored.put(folder, { title: 'd' })
  // Its person was typing meanwhile.
  await phone.sync()
  const save = () => phone.put(folder, { title: 'e' })
  // Refused once, as a question to the person. Repeating the same save is the answer, and it goes
  // through.
  await expect(save()).rejects.toThrow('shared meanwhile')
  await save()
  await bob.sync()
  expect(titlesOf(bob)).toEqual(['a', 'b', 'c', 'd', 'e'])
})

test('what lands just after a change of members has ended its key is in the list as soon as it is saved', async () => {
  const { chain, link, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  const carol = testVault('carol', chain)
  let saves = 0
  link.post = async (items) => {
    // Holds the first two posts, the save and the deletion, until epoch 1 has an end. The share's
    // own posts come third and later, so they pass and can bring that end about.
    if (saves++ < 2) await vi.waitUntil(() => typeof folderOf(alice).epochs[1]?.closedAt === 'number')
    return chain.post(items)
  }
  const saving = Promise.all([alice.put(folder, { title: 'c' }), alice.remove(folder, ids[0])])
  // Makes sure that both are held before the share begins; otherwise one of its posts could be
  // counted as theirs.
  await vi.waitFor(() => expect(saves).toBe(2))
  const sharing = alice.share(folder, carol.card, 'write')
  await saving
  // Checked before the share is awaited: the late save and deletion must show at once, not after
  // the next sync.
  expect(titlesOf(alice)).toEqual(['b', 'c'])
  await sharing
  await bob.sync()
  expect(titlesOf(bob)).toEqual(['b', 'c'])
})

test("an item that a device moves takes along a member's first change, and leaves no copy behind", async () => {
  const { chain, alice, folder, ids, invite } = await start()
  const home = await alice.createFolder('Home')
  const bob = await invite('bob')
  await bob.publishCard()
  const laptop = testVault('alice', chain)
  await laptop.sync()
  // The laptop synced just before this, so the move starts from a version without bob's notes.
  await bob.put(folder, { notes: 'n' }, ids[0])
  await laptop.move(folder, ids[0], home, { password: 'p' })
  await laptop.sync()
  // Lists all of the laptop's folders, so a copy left behind in the shared one would show up as a
  // third row.
  expect(laptop.list().map(({ entry }) => [entry.title, entry.notes, entry.password])).toEqual([
    ['a', 'n', 'p'],
    ['b', '', ''],
  ])
})

test('a save that is still on its way is not overwritten by the rotation', async () => {
  const { chain, link, alice, folder, ids } = await start()
  let land = (): void => undefined
  // The executor runs at once, so `land` is the real resolver before the next line uses it.
  const landing = new Promise<void>((resolve) => (land = resolve))
  link.post = (items) => landing.then(() => chain.post(items))
  const saving = alice.put(folder, { title: 'edited' }, ids[1])
  link.post = async (items) => {
    // That is the length of a grant, which follows the cutoff, so a save held until now lands when
    // its key has already been closed.
    if (items[0]?.payload.length === 13_933) land()
    return chain.post(items)
  }
  await Promise.all([saving, alice.share(folder, keysOf('bob'), 'read')])
  await alice.sync()
  expect(titlesOf(alice)).toEqual(['a', 'edited'])
})

// The seeds change the random keys, and with them which device's key wins. Four seeds with two
// endings give 8 runs.
test.each([1, 2, 3, 4].flatMap((seed) => [false, true].map((areLost) => ({ seed, areLost }))))(
  'two devices that announce the same epoch settle on one key, with every item (seed $seed, both lost: $areLost)',
  async ({ seed, areLost }) => {
    const chain = memoryChain()
    const [phone, laptop] = [testVault('alice', chain, `p${seed}`), testVault('alice', chain, `l${seed}`)]
    const folder = await phone.createFolder('Family')
    await phone.put(folder, { title: 'a' })
    await laptop.sync()
    const bob = testVault('bob', chain)
    // Neither device sees the other's posts until both are through.
    chain.unfinal = 1000
    for (const [at, device] of [phone, laptop].entries()) {
      await device.share(folder, bob.card, 'write')
      await device.put(folder, { title: `from ${at}` })
    }
    chain.unfinal = 0
    // With both lost, a new device has to settle the matter from the chain alone.
    const owners = areLost ? [testVault('alice', chain)] : [phone, laptop]
    // The owners go twice: first to see each other's epoch, then to read what was written again
    // because of it.
    for (const device of [...owners, ...owners, bob]) await device.sync()
    await bob.acceptGrant(offerTo(bob), phone.card)
    for (const vault of [bob, ...owners]) {
      await vault.sync()
      // The epoch number is the same either way, so it is the key that has to be compared.
      expect(currentEpoch(folderOf(vault)).key).toEqual(currentEpoch(folderOf(bob)).key)
      expect(titlesOf(vault)).toEqual(['a', 'from 0', 'from 1'])
    }
  },
)

test.each(
  [1, 2, 3].flatMap((seed) => [
    { seed, gets: 'both keys', posts: Infinity },
    { seed, gets: 'one of them', posts: 2 },
  ]),
)('what a member saves meanwhile is kept, who gets $gets ($seed)', async ({ seed, posts }) => {
  const { chain, alice: phone, folder, invite } = await start()
  const bob = await invite('bob')
  for (const one of [phone, bob]) await one.publishCard()
  // With 2 the laptop gets its announcement and cutoff out, but no grant, so its key never reaches
  // bob.
  const [send, carol] = [breakingAfter(chain, posts, false), keysOf('carol')]
  const laptop = testVault(
    'alice',
    {
      ...chain,
      post: async (items) => {
        const posted = await send(items)
        // Bob follows the phone's epoch 2 and saves as soon as the laptop's first post lands. The
        // check for 'c' keeps him from saving again at each later post.
        if (currentEpoch(folderOf(bob)).epoch === 2 && !titlesOf(bob).includes('c'))
          await bob.put(folder, { title: 'c' })
        return posted
      },
    },
    `l${seed}`,
  )
  await laptop.sync()
  const seen = await chain.finalizedBlock()
  await phone.share(folder, carol, 'read')
  await bob.sync()
  // Shows the laptop the chain from before the phone's share, so it announces epoch 2 a second
  // time.
  chain.unfinal = (await chain.finalizedBlock()) - seen
  // Cut off in half of the runs, which is intended, so the failure is dropped.
  await laptop.share(folder, carol, 'read').catch(() => undefined)
  chain.unfinal = 0
  // One more key change, which settles on a single key for everybody. 'c' has to get there even if
  // it was saved under the key that lost.
  await phone.revoke(folder, bytesToHex(carol.vaultId))
  for (const vault of [bob, phone, bob]) {
    await vault.sync()
    expect(titlesOf(vault)).toEqual(['a', 'b', 'c'])
  }
})

test('what was deleted since two devices have announced one epoch stays deleted at the next change of members', async () => {
  const { chain, alice: phone, folder, ids, invite } = await start()
  const [bob, laptop] = [await invite('bob'), testVault('alice', chain)]
  for (const one of [phone, bob]) await one.publishCard()
  await laptop.sync()
  const [seen, carol] = [await chain.finalizedBlock(), keysOf('carol')]
  await phone.share(folder, carol, 'read')
  chain.unfinal = (await chain.finalizedBlock()) - seen
  await laptop.share(folder, carol, 'read').catch(() => undefined)
  chain.unfinal = 0
  for (const vault of [phone, laptop, phone, bob]) await vault.sync()
  // Makes sure the two did collide: the phone knows of one epoch that lost against another with
  // the same number.
  expect(folderOf(phone).superseded).toHaveLength(1)

  // Deleted after the collision is settled, while a copy of the item may still exist under the key
  // that lost.
  await phone.remove(folder, ids[0])
  await bob.sync()
  expect(titlesOf(bob)).toEqual(['b'])
  await phone.revoke(folder, bytesToHex(carol.vaultId))
  for (const vault of [bob, laptop]) {
    await vault.sync()
    // The next rotation copies what is live, and mustn't take 'a' from the superseded epoch.
    expect(titlesOf(vault)).toEqual(['b'])
  }
})

test('what each of two devices deletes under its own key for one epoch is gone for the members, too', async () => {
  const { chain, alice: phone, folder, ids, invite } = await start()
  const [bob, laptop] = [await invite('bob'), testVault('alice', chain)]
  // Whichever key wins, its device has to find his card.
  await bob.publishCard()
  await laptop.sync()
  const seen = await chain.finalizedBlock()
  for (const [at, device] of [phone, laptop].entries()) {
    // Worked out anew on each turn: nothing is hidden from the phone, which goes first, and the
    // laptop doesn't see what the phone has just posted.
    chain.unfinal = (await chain.finalizedBlock()) - seen
    await device.share(folder, keysOf('carol'), 'read').catch(() => undefined)
    // The phone deletes 'a' and the laptop 'b', each under its own epoch 2, of which one loses.
    await device.remove(folder, ids[at] ?? '')
  }
  chain.unfinal = 0
  for (const vault of [phone, laptop, phone, bob]) await vault.sync()
  // Both deletions count, also the one that was made under the key that lost.
  expect([titlesOf(phone), titlesOf(bob)]).toEqual([[], []])
})

test('after more than 64 rotations members still get their keys, and their oldest epoch is closed', async () => {
  const chain = memoryChain()
  const [alice, bob] = [testVault('alice', chain), testVault('bob', chain)]
  const folder = await alice.createFolder('Family')
  await letIn(alice, folder, bob, 'read')
  await alice.revoke(folder, bob.me)
  // Bob's share and removal make epochs 1 and 2, and 33 rounds of two changes each lead to 68.
  for (let round = 0; round < 33; round++) {
    await alice.share(folder, keysOf('carol'), 'read')
    await alice.revoke(folder, bytesToHex(keysOf('carol').vaultId))
  }
  await alice.share(folder, bob.card, 'read')
  await alice.put(folder, { title: 'a' })
  await bob.sync()
  expect(titlesOf(bob)).toEqual(['a'])
  // Bob knows the epoch he was let in by and the one he was let back in by. Epoch 1 has to be
  // closed for him, however many came in between.
  expect(folderOf(bob).epochs.map(({ epoch, closedAt }) => [epoch, closedAt !== null])).toEqual([
    [1, true],
    [69, false],
  ])
})

test('an item that a newcomer moves to where it was once is there for all, as it was changed since', async () => {
  const { chain, alice, folder, ids } = await start()
  const [id] = ids
  await alice.publishCard()
  const trip = await alice.createFolder('Trip')
  // Leaves several old revisions of the item in the folder it will return to.
  for (const password of ['oldest', 'older', 'old']) await alice.put(folder, { password }, id)
  await alice.move(folder, id, trip, {})
  await alice.put(trip, { password: 'new' }, id)
  const carol = testVault('carol', chain)
  await carol.publishCard()
  // Carol joins after the item has left, so she can't know that it was in this folder before.
  for (const one of [folder, trip]) await letIn(alice, one, carol)
  await carol.move(trip, id, folder, { password: 'newest' })
  await alice.sync()
  const moved = alice.list().filter(({ entry }) => entry.title === 'a')
  // One copy, with carol's password: the old revisions in the folder don't win over her move.
  expect(moved).toMatchObject([{ folder, entry: { password: 'newest' } }])
  // Goes by the ids that the list and the move give back, so it doesn't rely on an item keeping
  // its id.
  const back = await carol.move(folder, moved[0]?.id ?? '', trip, { password: 'last' })
  const earlier = earlierEntries(carol.history(trip, back) ?? assert.fail(), carol.elsewhere(trip, back))
  // The history spans both folders and starts with what carol could read. The three older
  // passwords were never hers to see.
  expect(earlier.map(({ entry }) => entry.password)).toEqual(['newest', 'new'])
})

test('what was deleted while its folder got a new key is gone, too, for a member who accepts only that one', async () => {
  const { chain, alice, folder, ids } = await start()
  const [bob, carol] = [testVault('bob', chain), testVault('carol', chain)]
  for (const one of [alice, bob, carol]) await one.publishCard()
  // Neither guest accepts yet, so bob will be offered a newer key before he has taken the first.
  for (const { card } of [bob, carol]) await alice.share(folder, card, 'write')
  const laptop = testVault('alice', chain)
  await laptop.sync()
  await laptop.remove(folder, ids[0])
  // Hides the newest blocks, the laptop's deletion among them, so alice copies 'a' into the new
  // epoch as if it were still there.
  chain.unfinal = 6
  await alice.revoke(folder, carol.me)
  chain.unfinal = 0
  await bob.sync()
  // Accepts the key made for carol's removal, without ever having had the one under which 'a' was
  // deleted.
  await bob.acceptGrant(offerTo(bob), alice.card)
  for (let block = 0; block < 1500; block++) await chain.post([])
  for (const one of [alice, bob]) await one.sync()
  expect([titlesOf(alice), titlesOf(bob)]).toEqual([['b'], ['b']])
})

test.each(Array.from({ length: 6 }, (_, seed) => ({ seed })))(
  'a member gets all of a long folder, though posts fail, answers are lost and its owner locks and edits meanwhile (seed $seed)',
  async ({ seed }) => {
    const [random, chain] = [randomOf(seed), memoryChain()]
    let trouble = 0
    const post: typeof chain.post = async (items) => {
      // Fails before the post, so the chain never gets it.
      if (random() < trouble) throw new Error('not sent')
      const posted = await chain.post(items)
      // Fails after the post: the chain has it, and the sender will try again all the same.
      if (random() < trouble) throw new Error('answer lost')
      return posted
    }
    const client = { ...chain, post }
    let alice = testVault('alice', client, `a${seed}`)
    const laptop = testVault('alice', chain, `l${seed}`)
    const folder = await alice.createFolder('Family')
    // Titles run from 'item 10' to 'item 49'. Two digits throughout keep the order by title the
    // same as the order of creation.
    const items = Array.from({ length: 40 }, (_, at) => {
      return { folder, id: newId(rng), entry: { title: `item ${at + 10}` }, onSaved: () => undefined }
    })
    await alice.add(items)
    await laptop.sync()
    const bob = testVault('bob', chain)
    // Notes per title, recorded only after the laptop's save went through. A later save of the
    // same item replaces the earlier one.
    const saved = new Map<string, string>()
    trouble = 0.05
    for (let round = 0; round < 8; round++) {
      const { entry, id } = items[Math.floor(random() * items.length)] ?? assert.fail()
      const notes = `note ${round}`
      // Runs alice's rotation and the laptop's edit side by side. Her part may fail because of the
      // trouble, so failures are let pass.
      await Promise.allSettled([
        round === 0 ? alice.share(folder, bob.card, 'write') : alice.sync(),
        laptop.put(folder, { notes }, id).then(() => saved.set(entry.title, notes)),
      ])
      // Locks alice's vault in about half of the rounds, so the rotation has to go on from what
      // was stored.
      if (random() < 0.5) alice = relocked('alice', alice, client)
    }
    trouble = 0
    // With the trouble over, sharing again completes whatever is still missing.
    await alice.share(folder, bob.card, 'write')
    await bob.sync()
    await bob.acceptGrant(offerTo(bob), alice.card)
    // Two rounds, so each vault also reads what the others wrote again in the first.
    for (const vault of [alice, laptop, bob, alice, laptop, bob]) await vault.sync()
    const expected = items.map(({ entry: { title } }) => [title, saved.get(title) ?? ''])
    for (const vault of [alice, laptop, bob])
      expect(vault.list().map(({ entry }) => [entry.title, entry.notes])).toEqual(expected)
  },
)
