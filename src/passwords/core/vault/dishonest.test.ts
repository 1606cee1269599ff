// What somebody may try who runs a changed client: a member, one who was removed, or a stranger.

import { assert, expect, test } from 'vitest'

import { bytesToHex } from '#lib/encoding/hex.ts'
import { jsonBytes } from '#passwords/core/formats.ts'
import { cardBucket, entrySealKey, folderBucket, monthOf } from '#passwords/core/keys/buckets.ts'
import { cardOf } from '#passwords/core/keys/card.ts'
import { openEnvelope, sealEnvelope } from '#passwords/core/keys/envelope.ts'
import { publishedCard } from '#passwords/core/keys/publishedCard.ts'
import { validateEntry } from '#passwords/core/records/entry.ts'
import { encodeEntry } from '#passwords/core/records/entryContent.ts'
import { MAX_SIGNED_BODY } from '#passwords/core/records/VaultRecord.ts'
import { currentEpoch } from '#passwords/core/sharing/folder.ts'
import { type MemoryChain, memoryChain } from '#passwords/core/testing/memoryChain.ts'
import {
  breakingAfter,
  folderOf,
  forge,
  letIn,
  memberOf,
  offer,
  offerTo,
  rng,
  start,
} from '#passwords/core/testing/sharedFolder.ts'
import { CACHE_KEY, NOW, keysOf, relocked, testVault, titlesOf } from '#passwords/core/testing/testVault.ts'

import type { KovraVault } from './KovraVault.ts'

/** Posts again all that `holder` can read, in the bucket of this month or of an earlier one. */
async function copyAll(chain: MemoryChain, holder: KovraVault, monthsBack: number) {
  const [{ id }, epoch] = [folderOf(holder), currentEpoch(folderOf(holder))]
  const key = entrySealKey(id, epoch)
  // With monthsBack 0 both names hold the same bucket and the copies land beside the originals;
  // with 1 they go to the bucket of the month before.
  const [from, to] = [0, monthsBack].map((back) => folderBucket(id, epoch, monthOf(NOW) - back))
  assert(from && to)
  // The filter answers with an array of its own, so copies that join the same bucket during the
  // loop aren't copied in turn.
  for (const { payload } of chain.logs.filter(({ bucket }) => bucket === from)) {
    const plain = openEnvelope(key, from, payload)
    // The envelope is opened for one bucket and sealed anew for the other, while the plain bytes
    // inside stay as they were. Payloads that this epoch's key doesn't open are passed over.
    if (plain) await chain.post([{ bucket: to, payload: sealEnvelope(key, to, plain, rng) }])
  }
}

test("copies that somebody who is removed makes of another member's save don't turn it into a late one", async () => {
  const { chain, link, alice, folder, invite } = await start()
  const [bob, carol] = [await invite('bob'), await invite('carol')]
  await carol.publishCard()
  await bob.sync()
  await carol.put(folder, { title: 'c' })
  let posts = 0
  // The revocation posts through the link, copyAll straight to the chain, so the copies don't set
  // off this hook again.
  link.post = async (items) => {
    // Awaited before the copying starts: the copies have to follow the first post in the log and
    // still come before the rest of the revocation.
    const posted = await chain.post(items)
    // Anybody can see the announcement land.
    if (posts++ === 0) await copyAll(chain, bob, 0)
    return posted
  }
  await alice.revoke(folder, bob.me)
  // The third vault is a new device with alice's keys, which has to arrive at the same list from
  // the chain alone.
  for (const vault of [alice, carol, testVault('alice', chain)]) {
    await vault.sync()
    expect(titlesOf(vault)).toEqual(['a', 'b', 'c'])
  }
})

test('nor does a copy that a restored device reads first, before it knows where the key has ended', async () => {
  const { chain, link, alice, folder, invite } = await start()
  const [bob, carol] = [await invite('bob'), await invite('carol')]
  for (const one of [alice, carol]) await one.publishCard()
  await bob.sync()
  await carol.put(folder, { title: 'c' })
  // The revocation fails before its end, so the laptop below has to work out from the chain what
  // was begun.
  link.post = breakingAfter(chain, 1, false)
  await expect(alice.revoke(folder, bob.me)).rejects.toThrow('offline')
  await copyAll(chain, bob, 1)
  const laptop = testVault('alice', chain)
  await laptop.sync()
  // These posts carry no items. They only put distance between the laptop's two syncs, and the
  // list is checked after the second.
  for (let block = 0; block < 1500; block++) await chain.post([])
  await laptop.sync()
  expect(titlesOf(laptop)).toEqual(['a', 'b', 'c'])
})

test.each([
  ['x25519Pub', 0],
  ['kemPub', 255],
] as const)('a card whose %s is no key is refused, and holds up nobody else', async (key, byte) => {
  const { chain, alice, folder, invite } = await start()
  const bob = await invite('bob')
  // Mapping each byte to one value keeps the key's length, so a check of the length alone wouldn't
  // find this card out.
  const broken = { ...cardOf(keysOf('mallory')), [key]: cardOf(keysOf('mallory'))[key].map(() => byte) }
  await expect(alice.share(folder, broken, 'read')).rejects.toMatchObject({ code: 'badCard' })
  const carol = testVault('carol', chain)
  await alice.share(folder, carol.card, 'write')
  await alice.put(folder, { title: 'c' })
  await bob.sync()
  // Bob reads what was saved after the refused attempt, and the empty list shows that the attempt
  // left no rotation begun.
  expect([titlesOf(bob), alice.unfinishedRotations()]).toEqual([['a', 'b', 'c'], []])
})

test("a card that claims a member's vault id doesn't take their place, unless they were removed", async () => {
  const { alice, folder, invite } = await start()
  const carol = await invite('carol')
  // Carol's vault id with mallory's keys: only the id agrees with the card that the folder's
  // members know.
  const impostor = { ...cardOf(keysOf('mallory')), vaultId: carol.card.vaultId }
  await expect(alice.share(folder, impostor, 'read')).rejects.toMatchObject({ code: 'secondCard' })
  // The member's real card still goes through although its vault id is in the folder already, so
  // the refusal above depends on the card and not on the id alone.
  await alice.share(folder, carol.card, 'read')
  await alice.put(folder, { title: 'c' })
  await carol.sync()
  expect(titlesOf(carol)).toEqual(['a', 'b', 'c'])
  await alice.revoke(folder, carol.me)
  // The very card that was refused above. There is nothing to expect here: a rejection would fail
  // the test.
  await alice.share(folder, impostor, 'read')
})

test("whom a folder's owner names as somebody else doesn't become the one that its members know", async () => {
  const { chain, alice, invite } = await start()
  const carol = await invite('carol')
  const bob = testVault('bob', chain)
  const impostor = { ...keysOf('mallory'), vaultId: carol.card.vaultId }
  await chain.post([{ bucket: cardBucket(carol.me), payload: publishedCard(impostor, rng) }])
  // Bob's offer lists mallory's card under carol's vault id, and alice knows that id from her own
  // folder with another card.
  await offer(chain, keysOf('bob'), alice.card, { members: [memberOf(bob.card), memberOf(impostor)] })
  await bob.publishCard()
  await alice.sync()
  await alice.acceptGrant(offerTo(alice), bob.card)
  await forge(chain, alice, 'mallory', { writer: carol.me }, 'Offered')
  await alice.sync()
  // Within the folder that bob offered, the listed card counts and its entry is shown. The next
  // check is that this hasn't replaced the card alice holds for carol.
  expect(titlesOf(alice)).toEqual(['a', 'b', 'forged'])
  expect(alice.knownCard(carol.me)).toEqual(carol.card)
  await offer(chain, impostor, alice.card, {})
  await alice.sync()
  // The offer and the card passed in agree with each other, both being mallory's. It is refused
  // because alice knows carol's id by another card.
  await expect(alice.acceptGrant(offerTo(alice), impostor)).rejects.toMatchObject({ code: 'otherCard' })
})

test('items that are as large as a record, or that two versions make larger, hold up no change of members', async () => {
  const { chain, alice, folder, ids, invite } = await start()
  const bob = await invite('bob')
  const fields = Array(8).fill({ value: 'x'.repeat(10_000) })
  const note = { title: 'c', fields }
  // What MAX_SIGNED_BODY leaves beside the encoded note, whose eight fields alone take 80,000
  // characters. Notes of this length bring the item up to the limit.
  const room = MAX_SIGNED_BODY - encodeEntry(validateEntry(note)).length
  await alice.put(folder, { ...note, notes: 'x'.repeat(room) })
  await bob.sync()
  // One version has its bulk in the fields, 8 × 10,000 characters, the other in the urls, 30 ×
  // 2,700. An item that keeps both holds 161,000, about twice what either carries.
  const [first, second] = [{ fields }, { urls: Array(30).fill('x'.repeat(2700)) }].map((large) =>
    validateEntry({ title: 'a', ...large }),
  )
  assert(first && second)
  await forge(chain, bob, 'bob', { id: ids[0], rev: 20, body: encodeEntry(first) })
  // Marks the second version's fields as older than the first's, rev 1 against 20. Its urls are
  // newer at rev 21, so merging takes the large part of each.
  const older = { fields: { rev: 1, ts: 0 } }
  await forge(chain, bob, 'bob', { id: ids[0], rev: 21, body: encodeEntry(second, older) })
  // Whoever reads it adds what is left out.
  const compact = jsonBytes({ title: 'd', fields, notes: 'x'.repeat(room + 80) })
  await forge(chain, bob, 'bob', { body: compact })
  await alice.sync()
  await alice.revoke(folder, bob.me)
  const carol = await invite('carol')
  // Carol was invited only after the revocation, so her list shows that the large items came
  // through it. The compact item, titled d, is in neither list.
  expect([titlesOf(alice), titlesOf(carol)]).toEqual([
    ['a', 'b', 'c'],
    ['a', 'b', 'c'],
  ])
})

test("whoever offers a shared folder's id as their own takes its place with nobody, not even with its key", async () => {
  const { chain, alice, folder, ids, invite } = await start()
  const bob = await invite('bob', 'read')
  for (const one of [alice, bob]) await one.publishCard()
  const phone = testVault('carol', chain)
  const bobs = { folder, name: "Bob's" }
  await offer(chain, keysOf('bob'), phone.card, bobs)
  await phone.sync()
  await phone.acceptGrant(offerTo(phone), bob.card)

  await alice.share(folder, phone.card, 'write')
  await bob.sync()
  const { epoch, key } = currentEpoch(folderOf(bob))
  // Now both folders have the same id, epoch and key, and with that the same bucket, so only the
  // owner tells them apart.
  await offer(chain, keysOf('bob'), phone.card, { ...bobs, epoch, key: bytesToHex(key) })
  await phone.sync()
  await phone.acceptGrant(offerTo(phone), alice.card)
  await phone.publishCard()
  await phone.sync()
  // Looked up by owner, because the phone took bob's folder first: there the shared id stands for
  // his, and alice's has an id derived from it.
  const familyOf = (vault: KovraVault) =>
    vault.folderList().find(({ owner }) => owner === alice.me)?.id ?? assert.fail()
  expect(phone.list(familyOf(phone)).map(({ entry }) => entry.title)).toEqual(['a', 'b'])
  const laptop = testVault('carol', chain)
  await laptop.sync()
  // The derived id has to be the same on each of carol's devices, which is why it is computed from
  // the shared id and the owner and not drawn at random.
  expect(familyOf(laptop)).toBe(familyOf(phone))
  await phone.put(familyOf(phone), { title: 'c' })
  // What carol deletes in bob's folder stays in alice's.
  await forge(chain, bob, 'bob', { id: ids[0], rev: 99 })
  await phone.sync()
  expect(phone.list(folder).map(({ id, entry }) => [id, entry.title])).toContainEqual([ids[0], 'forged'])
  // The same item id exists in both folders on the phone. Removing it from bob's must leave
  // alice's item a, as the lists below show.
  await phone.remove(folder, ids[0])
  await alice.revoke(folder, bob.me)
  await alice.put(folder, { title: 'd' })
  for (const vault of [alice, relocked('carol', phone, chain), testVault('carol', chain)]) {
    await vault.sync()
    expect(vault.list(familyOf(vault)).map(({ entry }) => entry.title)).toEqual(['a', 'b', 'c', 'd'])
  }
})

test("a member who saves all the time doesn't keep the others from a key that a lost device had still to send", async () => {
  const { chain, link, alice, folder, invite } = await start()
  const members = [await invite('bob'), await invite('carol')]
  for (const one of [alice, ...members, testVault('dora', chain)]) await one.publishCard()
  link.post = breakingAfter(chain, 3, false)
  await expect(alice.share(folder, keysOf('dora'), 'read')).rejects.toThrow('offline')
  for (const one of members) await one.sync()
  // The broken share may have left the two members on different epochs, and which of them is ahead
  // isn't fixed. Sorting by epoch, highest first, makes the busy one the member with the newer
  // key.
  const [busy, other] = members.toSorted(
    (a, b) => currentEpoch(folderOf(b)).epoch - currentEpoch(folderOf(a)).epoch,
  )
  assert(busy && other)
  const laptop = testVault('alice', chain)
  for (const title of ['c', 'd']) {
    // Each round puts 1000 empty posts before the save, so the laptop finds a recent save by the
    // busy member every time it syncs.
    for (let block = 0; block < 1000; block++) await chain.post([])
    await busy.put(folder, { title })
    await laptop.sync()
  }
  await other.sync()
  // Items c and d were saved by the member who was ahead, so the other can list them only once the
  // laptop has passed the key on.
  expect(titlesOf(other)).toEqual(['a', 'b', 'c', 'd'])
})

test("nobody shares in the name of a folder's owner whose card isn't at hand, nor in the person's own", async () => {
  const { chain, alice, invite } = await start()
  const carol = await invite('carol')
  const restored = testVault('carol', chain)
  for (const { vaultId } of [carol.card, alice.card])
    await offer(chain, { ...keysOf('mallory'), vaultId }, restored.card, {})
  await restored.sync()
  // Two offers were posted, but the one in carol's own name isn't even pending. The one in alice's
  // name is, and is refused on acceptance.
  expect(restored.pendingGrants().map(({ grant }) => grant.from)).toEqual([alice.me])
  const impostor = { ...cardOf(keysOf('mallory')), vaultId: alice.card.vaultId }
  await expect(restored.acceptGrant(offerTo(restored), impostor)).rejects.toMatchObject({ code: 'otherCard' })
})

test("a folder's owner can't reach into a member's private folder by the id of an item that was once in his", async () => {
  const chain = memoryChain()
  const [bob, carol] = [testVault('bob', chain), testVault('carol', chain)]
  for (const one of [bob, carol]) await one.publishCard()
  const [folder, home] = [await bob.createFolder('Family'), await carol.createFolder('Home')]
  const id = await bob.put(folder, { title: 'Bank', urls: ['https://bank.example'] })
  await letIn(bob, folder, carol)
  await carol.move(folder, id, home, { password: 'p' })
  await bob.sync()
  // Puts the item back under its old id after carol took it home, now with another address.
  await bob.put(folder, { urls: ['https://mallory.example'] }, id)
  await carol.sync()
  await carol.put(folder, { notes: 'n' }, id)
  // What carol has saved there is said to have come too late, and she may only read from now on.
  const { epoch } = currentEpoch(folderOf(bob))
  const members = [memberOf(bob.card), { ...memberOf(carol.card), rights: 'read' as const }]
  // Closing the epoch at block 0 puts all that carol saved under it after the end, her move
  // included.
  const closed = [{ epoch, block: 0 }]
  await offer(chain, keysOf('bob'), carol.card, { folder, epoch: epoch + 1, rights: 'read', members, closed })
  // Carol's first device comes round again after the new one, so a second copy made by either
  // would show up.
  for (const vault of [carol, testVault('carol', chain), carol]) {
    await vault.sync()
    const logins = vault.list(home).map(({ entry }) => `${entry.urls[0]} ${entry.password} ${entry.notes}`)
    // Address, password and notes are joined by spaces, so an empty one leaves a bare space: the
    // first login has no notes, the second no password. Nothing of bob's version has got into the
    // login she moved.
    expect(logins.toSorted()).toEqual(['https://bank.example p ', 'https://mallory.example  n'])
  }
})

test.each([
  { by: 'the device that took it home', isOther: false },
  { by: "one that doesn't know of that yet", isOther: true },
])(
  'an item that others bring back in a shared folder changes nothing of the one that has been moved away, moved by $by',
  async ({ isOther }) => {
    const { chain, link, alice, folder, ids, invite } = await start()
    const [bob, home] = [await invite('bob'), await alice.createFolder('Home')]
    for (const one of [alice, bob]) await one.publishCard()
    // Spreading the chain alone would fix its post for good. The arrow looks up link.post at each
    // call, so the break set further down reaches the laptop too.
    const laptop = testVault('alice', { ...chain, post: (items) => link.post(items) })
    // The last sync before alice's move, which is why the laptop doesn't know of it.
    await laptop.sync()
    const mover = isOther ? laptop : alice
    await alice.move(folder, ids[0], home, { password: 'p', urls: ['https://bank.example'] })
    await bob.sync()
    await bob.put(folder, { password: 'old', urls: ['https://mallory.example'] }, ids[0])
    await alice.put(folder, { notes: 'n' }, ids[0])
    await alice.revoke(folder, bob.me)
    link.post = breakingAfter(chain, 0, true)
    await expect(mover.move(folder, ids[0], home, {})).rejects.toThrow('offline')
    link.post = chain.post
    // Tried again after the failure. The item needs a new id, as the old one is taken by the login
    // that was moved home first.
    const id = await mover.move(folder, ids[0], home, {})
    expect([id === ids[0], mover.list(folder).length]).toEqual([false, 1])
    const logins = mover.list(home).map(({ entry }) => `${entry.urls[0]} ${entry.password} ${entry.notes}`)
    // Exactly two logins: the failed attempt has left no third, and the older password hasn't
    // replaced p.
    expect(logins.toSorted()).toEqual(['https://bank.example p ', 'https://mallory.example old n'])
  },
)

test("a restored device reads the owner's items, though somebody else's folder has the same id and key", async () => {
  const { chain, alice, folder, invite } = await start()
  const bob = await invite('bob', 'read')
  for (const one of [alice, bob]) await one.publishCard()
  const { epoch, key } = currentEpoch(folderOf(bob))
  await offer(chain, keysOf('bob'), alice.card, { folder, epoch, key: bytesToHex(key) })
  await alice.sync()
  await alice.acceptGrant(offerTo(alice), bob.card)
  const restored = testVault('alice', chain)
  await restored.sync()
  const unlocked = relocked('alice', restored, chain)
  // Here the id still stands for alice's own folder, since her record of it came before the one
  // for bob's offer.
  expect(unlocked.list(folder).map(({ entry }) => entry.title)).toEqual(['a', 'b'])
})

test('half a record takes up room only as long as its key is in use', async () => {
  const { chain, alice, folder, invite } = await start()
  const bob = await invite('bob', 'read')
  const before = alice.snapshot(CACHE_KEY).length
  const { length } = chain.logs
  await forge(chain, bob, 'bob', { body: rng(20_000) })
  // Keeps the first post of the forged record and drops the rest. With 10 logs before, the one at
  // index 10 stays and those from 11 on go.
  chain.logs.splice(length + 1)
  await alice.sync()
  expect(alice.snapshot(CACHE_KEY).length).toBeGreaterThan(before + 20_000)
  await alice.revoke(folder, bob.me)
  // Not compared for equality, since the revocation itself changes what the snapshot holds.
  expect(alice.snapshot(CACHE_KEY).length).toBeLessThan(before + 5000)
})
