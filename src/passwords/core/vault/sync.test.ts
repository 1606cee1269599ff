/*
 * Checks that vaults which share one in-memory chain agree on folders and items, even when devices
 * write at the same time, are locked, or get wrong or no answers. `start` sets up two devices of
 * one person, of which the laptop has read nothing yet. From there a test's order of writes and
 * syncs is its scenario, because a device learns of another's change when it next asks the chain.
 * What the chain shows is steered through `unfinal` and `uncounted`, or by wrapping `read`,
 * `blockCounts` and `post`. The last test mixes all this at random and compares the outcome with a
 * list of what was reported as saved.
 */
import { randomBytes } from '@noble/hashes/utils.js'
import { assert, expect, test } from 'vitest'

import { flipped } from '#core/mail/testing/testIdentity.ts'
import { randomOf } from '#lib/randomOf.ts'
import { isZero, newId } from '#passwords/core/formats.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { forge } from '#passwords/core/testing/sharedFolder.ts'
import { CACHE_KEY, NOW, keysOf, relocked, testVault, titlesOf } from '#passwords/core/testing/testVault.ts'

import { KovraVault } from './KovraVault.ts'
import type { ListedEntry } from './listEntries.ts'

/**
 * The folder is on the chain before the laptop is made, but the laptop knows of it only after a
 * sync or another call that reads. The spaces around the name are there to be trimmed.
 */
async function start() {
  const chain = memoryChain()
  const phone = testVault('alice', chain)
  return { chain, phone, folder: await phone.createFolder(' Home '), laptop: testVault('alice', chain) }
}

test('what one device writes, edits and deletes, another reads: favourites first, then by title', async () => {
  const { phone, folder, laptop } = await start()
  const [edited, deleted] = [
    await phone.put(folder, { title: 'old' }),
    await phone.put(folder, { title: 'gone' }),
  ]
  await phone.put(folder, { title: 'Zoo', favorite: true })
  await phone.put(folder, { title: 'Cinema' })
  await phone.put(folder, { title: 'bank' }, edited)
  await phone.remove(folder, deleted)
  // Records are counted, not items: four new ones, one edit and one removal make 6, although three
  // items remain.
  expect(await laptop.sync()).toEqual({ entries: 6, folders: 1, grants: 0 })
  // The favourite leads although Z sorts last, and `bank` comes before `Cinema` because case
  // doesn't count.
  expect([titlesOf(laptop), laptop.folderList()[0]?.name]).toEqual([['Zoo', 'bank', 'Cinema'], 'Home'])

  await laptop.deleteFolder(folder)
  // The phone's own six records are no news to it. The one folder record is the laptop's deletion.
  expect(await phone.sync()).toEqual({ entries: 0, folders: 1, grants: 0 })
  expect(phone.list()).toEqual([])
  await expect(phone.put(folder, {})).rejects.toThrow('no such folder')
})

test('nothing is saved into a folder that another device has deleted meanwhile', async () => {
  const { chain, phone, folder } = await start()
  let now = NOW
  // The clock is a variable, so that the test can let time pass between two saves.
  const laptop = new KovraVault(keysOf('alice'), chain, { now: () => now, rng: randomBytes })
  await laptop.sync()
  await laptop.put(folder, { title: 'a' })
  await phone.deleteFolder(folder)
  now += 10_000
  const { length } = chain.logs
  // The laptop hasn't synced since the deletion, so `put` itself has to find out before it posts.
  // The unchanged length of the log shows that it posted nothing.
  await expect(laptop.put(folder, { title: 'b' })).rejects.toThrow('no such folder')
  expect([chain.logs.length, laptop.folderList()]).toEqual([length, []])
})

test.each([
  ['saved', false],
  ['moved', true],
])(
  'what is %s into a folder that another device has shared meanwhile goes there only at the second try',
  async (_, isMove) => {
    const { chain, phone, folder } = await start()
    const home = await phone.createFolder('Home')
    // One item is in the folder before it is shared, the other waits in `home` to be moved there.
    const [old, bank] = [await phone.put(folder, { title: 'a' }), await phone.put(home, { title: 'Bank' })]
    let now = NOW
    const laptop = new KovraVault(keysOf('alice'), chain, { now: () => now, rng: randomBytes })
    await laptop.sync()
    await phone.share(folder, keysOf('bob'), 'read')
    now += 10_000
    const { length } = chain.logs
    const save = () => (isMove ? laptop.move(home, bank, folder, {}) : laptop.put(folder, { title: 'b' }))
    // The first try fails and posts nothing, so that a person can learn of the sharing before a
    // new item reaches other people.
    await expect(save()).rejects.toThrow('shared meanwhile')
    expect(chain.logs).toHaveLength(length)
    // Changing an item that the folder already held goes through.
    await laptop.put(folder, { notes: 'n' }, old)
    await save()
    // The item from before the sharing and the one from the second try.
    expect(laptop.list(folder)).toHaveLength(2)
  },
)

test("a new name doesn't bring back a folder that another device has deleted meanwhile", async () => {
  const { phone, folder, laptop } = await start()
  await laptop.sync()
  await phone.deleteFolder(folder)
  // The laptop's last sync was before the deletion. If it relied on that, its new name would be
  // posted for a folder that is gone.
  await expect(laptop.renameFolder(folder, 'House')).rejects.toThrow('no such folder')
  for (const vault of [phone, laptop]) expect(vault.folderList()).toEqual([])
})

test('bad names and ids post nothing', async () => {
  const { chain, phone, folder } = await start()
  // The last name has 255 letters but is 257 bytes long with its spaces, and is refused: the upper
  // limit applies before trimming. Two spaces are refused because nothing is left of them.
  for (const name of ['  ', 'x'.repeat(257), ` ${'x'.repeat(255)} `])
    await expect(phone.createFolder(name)).rejects.toThrow('folder name must be 1–256 bytes')
  await expect(phone.put(folder, {}, 'A'.repeat(32))).rejects.toThrow('bad entry id')
  // The one post is the folder that `start` made.
  expect(chain.logs).toHaveLength(1)
})

test('items of earlier months are found', async () => {
  const { chain, phone, folder } = await start()
  await phone.put(folder, { title: 'November' })
  const nextYear = new KovraVault(keysOf('alice'), chain, {
    // Months count from zero, so this is June 2027.
    now: () => Date.UTC(2027, 5),
    // This device posts nothing, so its random bytes needn't differ.
    rng: (n) => new Uint8Array(n),
  })
  await nextYear.sync()
  expect(titlesOf(nextYear)).toEqual(['November'])
})

test('a post counts once its block is final, and only once', async () => {
  const { chain, phone, folder, laptop } = await start()
  await phone.put(folder, { title: 'a' })
  await phone.put(folder, { title: 'b' })
  const counts: number[] = []
  // The loop assigns each value to `chain.unfinal` before it syncs. With 1, the newest block,
  // which holds `b`, isn't final: `a` counts at once and nothing new at the second sync. With 0,
  // `b` counts once, and then nothing does.
  for (chain.unfinal of [1, 1, 0, 0]) counts.push((await laptop.sync()).entries)
  expect(counts).toEqual([1, 0, 1, 0])
})

test('a node that counts fewer blocks for a while costs no item', async () => {
  const { chain, phone, folder, laptop } = await start()
  await phone.put(folder, { title: 'a' })
  await laptop.sync()
  await phone.put(folder, { title: 'b' })
  // The counts fall short by one, then by two, then not at all. A cursor that was led astray by
  // the short counts would cost `b` in the end.
  for (chain.uncounted of [1, 2, 0]) await laptop.sync()
  expect(titlesOf(laptop)).toEqual(['a', 'b'])
})

test('a node that lists a block twice makes no later item pass unread', async () => {
  const { chain, phone, folder } = await start()
  let repeats = false
  const blockCounts: typeof chain.blockCounts = async (buckets) => {
    const { counts, block } = await chain.blockCounts(buckets)
    // While `repeats` is on, a bucket with 3 blocks claims 4, and an empty one stays at 0.
    return { counts: counts.map((count) => count + Number(repeats && count > 0)), block }
  }
  const read: typeof chain.read = async (bucket, from, count) => {
    const listed = await chain.read(bucket, from, count)
    // Whoever asks for more blocks than there are gets the bucket's first one again at the end,
    // which fits the raised count.
    return repeats && listed.length < count ? [...listed, ...(await chain.read(bucket, 0, 1))] : listed
  }
  const laptop = testVault('alice', { ...chain, blockCounts, read })
  for (const title of ['a', 'b', 'c', 'd']) {
    await phone.put(folder, { title })
    await laptop.sync()
    // The node repeats itself from the second sync after `b` up to the first one after `c`. A
    // cursor that counted the repeated block as progress would then stand one place too far and
    // pass over a later item.
    repeats = title === 'b'
    await laptop.sync()
  }
  expect(titlesOf(laptop)).toEqual(['a', 'b', 'c', 'd'])
})

test('a node that has left a block out hides neither that item nor the later ones', async () => {
  const { chain, phone, folder } = await start()
  let isHiding = false
  const blockCounts: typeof chain.blockCounts = async (buckets) => {
    const { counts, block } = await chain.blockCounts(buckets)
    return { counts: counts.map((count) => (isHiding && count > 1 ? count - 1 : count)), block }
  }
  const read: typeof chain.read = async (bucket, from, count) => {
    // The test makes six posts, so 9 is enough to get the whole bucket. The block has to be left
    // out before the range is cut, so that the later ones move up.
    const all = await chain.read(bucket, 0, 9)
    // Takes out the last but one: a bucket with `a`, `b`, `c` is listed as `a`, `c`, with `c` in
    // the place of `b`.
    const listed = isHiding && all.length > 1 ? all.toSpliced(-2, 1) : all
    return listed.slice(from, from + count)
  }
  const laptop = testVault('alice', { ...chain, blockCounts, read })
  for (const title of ['a', 'b', 'c', 'd', 'e']) {
    await phone.put(folder, { title })
    // The laptop's first sync is the one with the gap. At the next one `b` is back in its place
    // and `c` has moved on by one, so a cursor that only counted places would miss `b`.
    isHiding = title === 'c'
    if (title >= 'c') await laptop.sync()
  }
  expect(titlesOf(laptop)).toEqual(['a', 'b', 'c', 'd', 'e'])
})

test('replayed, forged and cut posts change nothing', async () => {
  const { chain, phone, folder, laptop } = await start()
  const id = await phone.put(folder, { title: 'old' })
  await phone.remove(folder, await phone.put(folder, { title: 'deleted' }))
  await phone.put(folder, { title: 'new' }, id)
  await phone.renameFolder(folder, 'Renamed')
  await laptop.sync()
  // `toReversed` makes a copy, so the loop doesn't run into its own posts. Each payload comes back
  // whole, with a changed byte and cut short, the newest first, so that old states arrive after
  // newer ones.
  for (const { bucket, payload } of chain.logs.toReversed())
    for (const copy of [payload, flipped(payload, 50), payload.subarray(0, 900)])
      await chain.post([{ bucket, payload: copy }])
  // The laptop had read the originals before the copies came, while the new device meets them all
  // in one sync.
  for (const vault of [laptop, testVault('alice', chain)]) {
    await vault.sync()
    expect([titlesOf(vault), vault.folderList()[0]?.name]).toEqual([['new'], 'Renamed'])
    // One earlier version, `old`, from the only edit. A copy that was taken for a further edit
    // would make it longer.
    expect(vault.history(folder, id)?.history).toHaveLength(1)
  }
})

test('the first part of a record waits, through a copy of it and a lock, for the rest', async () => {
  const { chain, phone, folder, laptop } = await start()
  await phone.put(folder, { title: 'long', notes: 'x'.repeat(20_000) })
  // Takes everything except the folder off the chain, so that the parts of the long record can be
  // posted a few at a time.
  const parts = chain.logs.splice(1)
  await chain.post(parts.slice(0, 1))
  await chain.post(parts.slice(0, 1))
  await laptop.sync()
  // The cursor may already be past the first part, so the part has to come along with the
  // snapshot: the chain wouldn't be asked for it again.
  const unlocked = relocked('alice', laptop, chain)
  expect(titlesOf(unlocked)).toEqual([])
  await chain.post(parts.slice(1))
  await unlocked.sync()
  expect(unlocked.list()[0]?.entry.notes).toHaveLength(20_000)
})

test('a snapshot restores the list, spares the reading, and opens with its own key only', async () => {
  const { chain, phone, folder, laptop } = await start()
  await phone.put(folder, { title: 'a' })
  // Lets the phone's cursors pass its own posts. Otherwise the unlocked vault would still have
  // something to read.
  await phone.sync()
  const list = phone.list()
  // One changed byte in the key is enough for a refusal, and the empty folder list afterwards
  // shows that nothing was taken over.
  expect(() => laptop.restore(flipped(CACHE_KEY, 0), phone.snapshot(CACHE_KEY))).toThrow('invalid tag')
  expect(laptop.folderList()).toEqual([])
  // A call of `read` would fail the test, so the sync has to see from the counts alone that
  // nothing is new.
  const unlocked = relocked('alice', phone, { ...chain, read: () => assert.fail() })
  await unlocked.sync()
  expect(unlocked.list()).toEqual(list)
})

test('a long folder is read whole at once, and what a restored or just unlocked device changes in it counts', async () => {
  const { chain, phone, folder, laptop } = await start()
  // Ends with the first name again, but at a later revision.
  for (const name of ['Flat', 'Home']) await phone.renameFolder(folder, name)
  for (let at = 0; at < 150; at++) await phone.put(folder, { title: 'b' })
  const id = await phone.put(folder, { title: 'a' })
  // Thousands of changes later.
  await forge(chain, phone, null, { id, rev: 9000 }, 'Home')
  await laptop.sync()
  // 150 items called `b` and the one called `a`, all from a single sync.
  expect(laptop.list()).toHaveLength(151)
  // Has to outrank revision 9000, which the laptop knows only from reading.
  await laptop.put(folder, { title: 'c' }, id)
  expect(titlesOf(laptop)).toContain('c')
  await laptop.sync()
  // The unlocked vault writes without a sync, so the revisions that it must go beyond have to come
  // from the snapshot.
  const unlocked = relocked('alice', laptop, chain)
  await unlocked.put(folder, { title: 'd' }, id)
  await unlocked.renameFolder(folder, 'House')
  await phone.sync()
  // The edited item comes last because `d` sorts after the 150 items called `b`.
  expect([phone.folderList()[0]?.name, titlesOf(phone).at(-1)]).toEqual(['House', 'd'])
})

test('closing wipes keys and items, and a read that answers afterwards brings none back', async () => {
  const { chain, phone, folder } = await start()
  const id = await phone.put(folder, { password: 'secret' })
  // Keeps hold of the very arrays that the vault uses, since its lists are empty once it is
  // closed.
  const held = [phone.folderList()[0]?.epochs[0]?.key, phone.history(folder, id)?.current.body]
  phone.close()
  // An array that was missing from the start would give `undefined` and fail here too, instead of
  // passing as wiped.
  expect(held.map((bytes) => bytes && isZero(bytes))).toEqual([true, true])

  // The type is written out because the initialiser mentions `laptop` itself, from which
  // TypeScript can't infer one.
  const laptop: KovraVault = testVault('alice', {
    ...chain,
    // Closes the vault first and then answers, so the blocks arrive at a vault that is already
    // locked.
    read: (...range) => (laptop.close(), chain.read(...range)),
  })
  await expect(laptop.sync()).rejects.toThrow('Kovra locked')
  expect(laptop.folderList()).toEqual([])
})

test('edits of different fields by devices that know nothing of each other both count, also for a new member', async () => {
  const { chain, phone, folder, laptop } = await start()
  const id = await phone.put(folder, { title: 'Bank', password: 'old', username: 'ann' })
  await laptop.sync()
  // No device sees what another one writes now.
  chain.unfinal = 1000
  await phone.put(folder, { password: 'newer' }, id)
  // The phone's second edit replaces its own `newer`, so `new` has to win although two versions of
  // the password come from the same device.
  await phone.put(folder, { password: 'new', notes: 'n' }, id)
  for (const favorite of [false, true]) await laptop.put(folder, { favorite }, id)
  chain.unfinal = 0
  await laptop.sync()
  expect(laptop.list()[0]?.entry.password).toBe('new')
  const bob = testVault('bob', chain)
  await laptop.share(folder, bob.card, 'read')
  await bob.sync()
  // The laptop has shared the folder, but both devices belong to the same person, so the phone's
  // card serves as well.
  await bob.acceptGrant(bob.pendingGrants()[0] ?? assert.fail(), phone.card)
  // The last vault is new and reads the whole chain, so it has to reach the same item without
  // having seen the edits one at a time.
  for (const vault of [phone, laptop, bob, testVault('alice', chain)]) {
    await vault.sync()
    expect(vault.list()).toMatchObject([
      { entry: { title: 'Bank', username: 'ann', password: 'new', notes: 'n', favorite: true } },
    ])
  }
})

test('an edit changes only what its person has changed, and outranks an earlier one by a clock that is ahead', async () => {
  const { chain, phone, folder } = await start()
  // A day ahead of the phone.
  const now = () => NOW + 86_400_000
  const laptop = new KovraVault(keysOf('alice'), chain, { now, rng: randomBytes })
  const id = await phone.put(folder, { title: 'Bank', password: 'old' })
  const shown = phone.list()[0]?.entry
  await laptop.sync()
  await laptop.put(folder, { password: 'new' }, id)
  // The last argument is what the person had on screen. The password there is still `old`, the
  // same as in the new entry, so it is no change and the laptop's `new` stays.
  await phone.put(folder, { ...shown, notes: 'n' }, id, shown)
  expect(phone.list()).toMatchObject([{ entry: { password: 'new', notes: 'n' } }])
  // By the clocks this edit is a day older than `new`, but the phone knew of that one when it
  // wrote, and so it wins.
  await phone.put(folder, { password: 'newest' }, id)
  await laptop.sync()
  for (const vault of [phone, laptop]) expect(vault.list()).toMatchObject([{ entry: { password: 'newest' } }])
})

test('an item that is moved by one device and edited by another loses nothing', async () => {
  const { chain, phone, folder, laptop } = await start()
  const work = await phone.createFolder('Work')
  const id = await phone.put(folder, { title: 'Bank', password: 'old' })
  await laptop.sync()
  chain.unfinal = 1000
  await laptop.put(folder, { password: 'new' }, id)
  await phone.move(folder, id, work, { notes: 'n' })
  chain.unfinal = 0
  await phone.sync()
  const copies = phone.list().map(({ entry }) => `${entry.password} ${entry.notes}`)
  // The edit keeps the item in its old folder, with the new password and empty notes, hence the
  // space at the end. The moved copy has the old password and the note.
  expect(copies.toSorted()).toEqual(['new ', 'old n'])
})

/** The phone's move has made the new copy, and not deleted the old one. */
async function cutMove(change: Partial<Entry>) {
  const devices = await start()
  const { chain, phone, folder, laptop } = devices
  const work = await phone.createFolder('Work')
  const id = await phone.put(folder, { title: 'Bank', password: 'old' })
  // Keeps the real `post`, because the property is overwritten two lines below.
  const { post } = chain
  let posts = 0
  // The counter is read before it goes up: the first post passes at 0, the second fails at 1, and
  // later ones pass, so that a repeated move can finish.
  chain.post = (items) => (posts++ === 1 ? assert.fail('cut') : post(items))
  const move = () => phone.move(folder, id, work, change)
  await expect(move()).rejects.toThrow('cut')
  await laptop.sync()
  return { ...devices, work, id, move }
}

test('a move that is repeated undoes no change of the copy that it had made', async () => {
  const { phone, laptop, work, id, move } = await cutMove({ notes: 'n' })
  await laptop.put(work, { password: 'new' }, id)
  // The old copy, from which the move starts again, still has the password `old`. It must not go
  // over the laptop's `new`.
  await move()
  expect(phone.list()).toMatchObject([{ folder: work, entry: { password: 'new', notes: 'n' } }])
})

test('what a second copy brings along is no later than it was, and undoes no change made meanwhile', async () => {
  const { chain, phone, folder, laptop, work, id } = await cutMove({ password: 'moved', notes: 'n' })
  await phone.sync()
  chain.unfinal = 1000
  // Changes the copy that the move left behind, while the one in `work` already has the password
  // `moved`.
  await laptop.put(folder, { password: 'new' }, id)
  // Ahead by revisions.
  for (const favorite of [true, false]) await phone.put(folder, { favorite }, id)
  // Brings `moved` back into the first folder. That password was set before the laptop's `new`, so
  // `new` stays, while the note and the user name are added.
  await phone.move(work, id, folder, { username: 'ann' })
  chain.unfinal = 0
  await phone.sync()
  const entry = { title: 'Bank', username: 'ann', password: 'new', notes: 'n' }
  expect(phone.list()).toMatchObject([{ folder, entry }])
})

/**
 * The place in this list is the device's number, so two devices never edit the same field and a
 * lost value can't be excused by a rival edit.
 */
const FIELDS = ['username', 'password', 'notes'] as const

// Even seeds run with two devices, odd ones with three.
test.each(Array.from({ length: 30 }, (_, seed) => ({ seed, count: 2 + (seed % 2) })))(
  '$count devices that edit, lock, are restored and lose answers end with one list, and no save is lost (seed $seed)',
  async ({ seed, count }) => {
    const [random, chain] = [randomOf(seed), memoryChain()]
    // The chance of a failure before a call and again after it. At 0.12 both are avoided in 0.88 ×
    // 0.88, or about 77 of 100 calls.
    let trouble = 0
    const unreliable =
      <Args extends unknown[], Result>(ask: (...args: Args) => Promise<Result>) =>
      async (...args: Args) => {
        // Here the request never reaches the chain.
        if (random() < trouble) throw new Error('not sent')
        const answer = await ask(...args)
        // Here it has taken effect, but the caller sees a failure all the same, so a repeated save
        // may meet its own first try.
        if (random() < trouble) throw new Error('answer lost')
        return answer
      }
    let final = 0
    const finalizedBlock = async () => final
    const client = { ...chain, post: unreliable(chain.post), read: unreliable(chain.read), finalizedBlock }
    // What was final stays final: with the last block at 10, `settle(0)` gives 10, and `settle(2)`
    // at block 11 would give 9 but leaves 10.
    const settle = (unfinal: number) => (final = Math.max(final, (chain.logs.at(-1)?.block ?? 0) - unfinal))
    // Gives `undefined` for an empty list, which `act` has to expect for folders and items.
    const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]
    const devices = FIELDS.slice(0, count).map((_, at) => testVault('alice', client, `${at}-${seed}`))
    // Each device has a copy from the beginning, so one that is restored early may start from an
    // empty vault.
    const copies = devices.map((vault) => vault.snapshot(CACHE_KEY))
    await devices[0]?.createFolder('Home')
    /** What was called saved, by item and field. Each device edits a field of its own. */
    const saved = new Map<string, Map<string, string>>()

    // One random step of one device. `luck` picks the kind by rising limits: below 0.2 a sync,
    // from 0.2 to 0.25 a new folder, and so on up to edits and moves from 0.65. It rejects when
    // the chain fails, and then nothing new is noted as saved.
    const act = async (at: number, step: number) => {
      const vault = devices[at] ?? assert.fail()
      const [luck, folder, item, text] = [
        random(),
        pick(vault.folderList())?.id,
        pick(vault.list()),
        `${at}-${step}`,
      ]
      if (!folder || luck < 0.2) return vault.sync()
      if (luck < 0.25) return vault.createFolder(text)
      if (luck < 0.3) return vault.renameFolder(folder, text)
      if (luck < 0.38) return (devices[at] = relocked('alice', vault, client))
      if (luck < 0.41) return (copies[at] = vault.snapshot(CACHE_KEY))
      if (luck < 0.46) {
        const items = ['x', 'y', 'z'].map((name) => {
          const [id, title] = [newId(randomBytes), text + name]
          // Noted item by item, because an `add` may fail after some of its items are saved.
          return { folder, id, entry: { title }, onSaved: () => saved.set(id, new Map([['title', title]])) }
        })
        return vault.add(items)
      }
      if (!item || luck < 0.6) {
        const id = await vault.put(folder, { title: text })
        // Reached only if `put` has returned. A save without an answer promises nothing.
        return saved.set(id, new Map([['title', text]]))
      }
      if (luck < 0.65) {
        // Forgotten before the attempt, because the removal may land even if its answer is lost.
        saved.delete(item.id)
        return vault.remove(item.folder, item.id)
      }
      const field = FIELDS[at] ?? assert.fail()
      const before = saved.get(item.id)
      // Whether a save without an answer has landed, nobody knows.
      before?.delete(field)
      // From 0.65 to 0.75 the item goes to the picked folder. If that is the one it is in already,
      // the step is a plain edit.
      const to = luck < 0.75 ? folder : item.folder
      await (to === item.folder
        ? vault.put(to, { [field]: text }, item.id)
        : vault.move(item.folder, item.id, to, { [field]: text }))
      // An item whose own save was never confirmed has no map here, and its edits aren't checked.
      return before?.set(field, text)
    }
    for (let step = 0; step < 40; step++) {
      trouble = 0.12
      // Leaves the newest 0, 1 or 2 blocks not final.
      settle(Math.floor(random() * 3))
      // All devices act at the same time, and now and then the first also syncs during its own
      // step. Failures are expected here, so they don't end the run.
      await Promise.allSettled([
        ...devices.map((_, at) => act(at, step)),
        random() < 0.2 && devices[0]?.sync(),
      ])
      // About one step in ten goes on to lose a device.
      if (random() > 0.1) continue
      // A device is lost. Its vault is restored from the chain alone, or from an old copy of the device.
      settle(0)
      const at = Math.floor(random() * count)
      const restored = testVault('alice', client)
      const copy = copies[at]
      // Half of the time the old copy is used. The vault then has to catch up from old cursors,
      // and goes on under the device id in the copy.
      if (copy && random() < 0.5) restored.restore(CACHE_KEY, copy)
      devices[at] = restored
    }

    trouble = 0
    settle(0)
    const views: { items: ListedEntry[]; folders: string[] }[] = []
    // The first vault is new and reads the chain without failures. Its view is the measure for the
    // others.
    for (const vault of [testVault('alice', chain), ...devices]) {
      await vault.sync()
      views.push({
        items: vault.list(),
        folders: vault
          .folderList()
          .map(({ name }) => name)
          .toSorted(),
      })
    }
    expect(views.slice(1)).toEqual(devices.map(() => views[0]))
    // A move that met an edit may leave an item in two folders, so a saved value counts as kept if
    // one of the copies has it.
    const lost = [...saved].flatMap(([id, fields]) => {
      const found = (views[0]?.items ?? []).filter((item) => item.id === id)
      return [...fields].filter(
        ([field, text]) =>
          !found.some(({ entry }) =>
            Object.entries(entry).some((one) => one[0] === field && one[1] === text),
          ),
      )
    })
    expect(lost).toEqual([])
    // Without a single confirmed save the check above would pass without having tested anything.
    expect(saved.size).toBeGreaterThan(0)
  },
)
