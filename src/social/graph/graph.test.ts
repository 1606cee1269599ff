/*
 * Runs profiles, Brethels and memberships against one simulated chain that all tests share, so
 * what one writes stays for the next: the list test expects the group founded in the closed
 * Brethel test. Real personas write through the functions under test, while the vandal inscribes
 * directly and so goes round their checks. The last two tests stop mining and load the modules
 * again, to act out a page that is reloaded while a record is on its way.
 */
import 'fake-indexeddb/auto'

import { AsyncLocalStorage } from 'node:async_hooks'

import { type Hex, zeroHash } from 'viem'
import { afterAll, describe, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { readOutbox } from '#chains/evm/outbox.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { KIND_BRETHEL, KIND_JOIN, KIND_POST, KIND_PROFILE } from '#core/social/records/kinds.ts'
import { encodeProfilePost } from '#core/social/records/payloads.ts'
import {
  BRETHEL_REGISTRY_TOPIC,
  brethelFeedTopic,
  brethelMembersTopic,
  brethelPnlTopic,
  profileTopic,
} from '#core/social/records/topics.ts'
import { orThrow } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { listPostsBy } from '#social/inscription/readPosts.ts'
import { retractPost } from '#social/inscription/retractPost.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'
import { inscribeAs } from '#world/social/inscribeAs.ts'

import {
  type BrethelSummary,
  brethelOfFeedTopic,
  brethelOfPnlTopic,
  foundBrethel,
  listBrethels,
  loadBrethel,
  sortBrethels,
} from './brethels.ts'
import {
  brethelMembers,
  brethelMembership,
  inviteToBrethel,
  joinBrethel,
  leaveBrethel,
  revokeBrethelInvite,
} from './members.ts'
import { loadProfile, setProfile } from './profiles.ts'

const { world, newPersona } = await socialWorld()
afterAll(() => world.close())
const engine = await world.evm('monad')
const vandal: Hex = '0x7a0da10000000000000000000000000000000001'

/** Anybody may write under any topic. */
async function litter(ref: Hex, kind: number, text: string, records = 120) {
  // The growing run of spaces makes each text different, since a record's id comes from its author
  // and root. With 120 records the junk fills more than one page of the 100 that `findOwnRecord`
  // reads at a time.
  for (let at = 0; at < records; at++)
    await inscribeAs(engine, vandal, { text: `${text}${' '.repeat(at)}`, kind, ref })
}

describe('a profile', () => {
  test("is its author's own, however much junk others file under it", async () => {
    const persona = await newPersona()
    const { address } = persona
    expect(await loadProfile(address)).toBeUndefined()
    orThrow(await setProfile(persona, { name: ' Mira <b>', bio: 'Walks' }))
    const fake = encodeProfilePost({ name: 'Thief', bio: '' })
    await litter(profileTopic(address), KIND_PROFILE, fake)
    // The author has written one record and the topic holds 121, so `findOwnRecord` searches the
    // author's list and never meets the junk. The name has also lost its outer space and angle
    // brackets on the way.
    expect(await loadProfile(address)).toEqual({ name: 'Mira b', bio: 'Walks' })

    const second = orThrow(await setProfile(persona, { name: 'Mira II', bio: '' }))
    // No `force` is needed here, because `setProfile` forgets the kept answer once it has written.
    expect((await loadProfile(address))?.name).toBe('Mira II')
    orThrow(await retractPost(persona, second.root))
    // `retractPost` doesn't touch the kept profiles, so the old answer stands until it expires or
    // `force` asks again. Then the newest record that isn't retracted is the first one.
    expect((await loadProfile(address))?.name, 'kept for a while').toBe('Mira II')
    expect((await loadProfile(address, true))?.name).toBe('Mira b')
  })

  test('that speaks for the wallet is not made, and nobody is called by it', async () => {
    const persona = await newPersona()
    expect(await setProfile(persona, { name: 'ZELVAR Support', bio: '' })).toMatchObject({ is: 'unsent' })
    const text = encodeProfilePost({ name: 'ZELVAR Support', bio: '' })
    // Written directly, the name never meets `refuseOurName`, so it is the reading side that has
    // to drop it.
    await inscribeAs(engine, vandal, { text, kind: KIND_PROFILE, ref: profileTopic(vandal) })
    expect(await loadProfile(vandal, true)).toBeUndefined()
  })

  test('that the network does not return now is asked for again', async () => {
    const persona = await newPersona()
    orThrow(await setProfile(persona, { name: 'Kenji', bio: '' }))
    const mend = world.fault('monad-1', { on: 'eth_getLogs', status: 503, times: 9 })
    // A failed reading must reject and not pass for "no profile", and it must not be kept: after
    // `mend` the same call succeeds without `force`.
    await expect(loadProfile(persona.address)).rejects.toThrow(/HTTP|503/)
    mend()
    expect((await loadProfile(persona.address))?.name).toBe('Kenji')
  })
})

test('a closed Brethel has those whom its founder invited and who joined, and nobody else', async () => {
  const [founder, guest, stranger] = [await newPersona(), await newPersona(), await newPersona()]
  const { id } = orThrow(await foundBrethel(founder, { name: 'Night shift', about: '', open: false }))
  const brethel = await loadBrethel(id)
  if (!brethel) throw new Error('It is not there')
  expect(brethel).toMatchObject({ founder: founder.address, info: { name: 'Night shift', open: false } })

  for (const persona of [guest, stranger]) {
    // Both calls start together. The lock in `joinBrethel` lets the second look only after the
    // first has written, so it finds that join and gives `undefined`.
    const [first, second] = await Promise.all([joinBrethel(persona, id), joinBrethel(persona, id)])
    orThrow(first as never)
    expect(second, 'joined already').toBeUndefined()
  }
  // An invite counts only if the founder wrote it.
  orThrow((await inviteToBrethel(stranger, brethel, stranger.address)) as never)
  // Both have joined by now, but the only invite is the stranger's own, and `brethelMembers` reads
  // invites from the founder's records alone.
  expect(await brethelMembers(brethel)).toEqual([founder.address])
  // These joins are of the right kind and under the right topic, and fail only for want of an
  // invite. They also push the topic past one page.
  await litter(brethelMembersTopic(id), KIND_JOIN, '{"w":1,"t":"join"}')
  orThrow((await inviteToBrethel(founder, brethel, guest.address)) as never)
  expect(await brethelMembers(brethel)).toEqual([founder.address, guest.address])
  expect(await brethelMembership(brethel, guest.address)).toEqual({
    founder: false,
    joined: true,
    invited: true,
    member: true,
  })
  expect(await brethelMembership(brethel, stranger.address)).toMatchObject({ joined: true, member: false })
  expect(await brethelMembership(brethel, founder.address)).toMatchObject({ founder: true, member: true })

  orThrow((await leaveBrethel(guest, id)) as never)
  // The invite is still live at this point: membership of a closed group needs both records, and
  // the join is gone.
  expect(await brethelMembership(brethel, guest.address)).toMatchObject({ joined: false, member: false })
  orThrow((await revokeBrethelInvite(founder, brethel, guest.address)) as never)
  // The first call retracted the invite, so the second finds no live one and sends nothing.
  expect(await revokeBrethelInvite(founder, brethel, guest.address)).toBeUndefined()
})

test('the list leaves out what is no charter, and its topics lead back to it', async () => {
  // Sixty is as many as `listBrethels` wants by default. If junk counted towards that number, the
  // older group behind it would drop off the list.
  await litter(BRETHEL_REGISTRY_TOPIC, KIND_POST, 'Buy now', 60)
  // This one has the kind of a charter, so `isCharter` lets it pass. It can fall out only when its
  // text is read.
  await litter(BRETHEL_REGISTRY_TOPIC, KIND_BRETHEL, '{"w":1,"t":"brethel","name":"<>A"}', 1)
  const founder = await newPersona()
  const { id } = orThrow(await foundBrethel(founder, { name: 'Dawn', about: 'Early', open: true }))
  await inscribeAs(engine, vandal, { text: 'Hello all', kind: 14, ref: brethelFeedTopic(id) })
  const list = await listBrethels()
  expect(list.map(({ name }) => name).toSorted()).toEqual(['Dawn', 'Night shift'])
  // `countUnder` is given a topic and no kind, so the vandal's greeting counts as a post. Founding
  // writes no join, hence 0.
  expect(list.find(({ name }) => name === 'Dawn')).toMatchObject({ open: true, posts: 1, joins: 0 })
  // Topics are looked up in lower case, whatever case they are asked in. The first lookup has to
  // come after the founding, since the map of topics is kept for two minutes.
  expect(await brethelOfFeedTopic(brethelFeedTopic(id).toUpperCase().replace('0X', '0x') as Hex)).toBe(id)
  expect(await brethelOfPnlTopic(brethelPnlTopic(id))).toBe(id)
  expect(await brethelOfFeedTopic(zeroHash)).toBeUndefined()
})

test('lists are sorted by what is larger, then by who was first', () => {
  const row = (name: string, joins: number, posts: number, signedCents: number | null, createdAt: number) =>
    ({ id: `0x${name}`, name, joins, posts, signedCents, createdAt }) as unknown as BrethelSummary
  // By members, b and c tie at 5 and c is older, so "cba". By activity, a and c tie at 9, so
  // "cab". By pnl, 3 beats -7, and null comes last as minus infinity.
  const rows = [row('a', 1, 9, null, 3), row('b', 5, 1, -7, 2), row('c', 5, 9, 3, 1)]
  const order = (by: Parameters<typeof sortBrethels>[1]) =>
    sortBrethels(rows, by)
      .map(({ name }) => name)
      .join('')
  expect([order('members'), order('activity'), order('pnl'), order('new')]).toEqual([
    'cba',
    'cab',
    'cba',
    'abc',
  ])
})

async function reload() {
  // Modules imported after this are new copies with empty caches, as on a reloaded page. The
  // settings would be back at their defaults too, so they are carried over.
  vi.resetModules()
  const { useSettingsStore: settings } = await import('#app/settings/settings.ts')
  settings.setState(useSettingsStore.getState())
}

test('whoever loads the page anew while they join, and presses again, joins once', async () => {
  const guest = await newPersona()
  const { id } = orThrow(await foundBrethel(await newPersona(), { name: 'Slow', about: '', open: true }))
  // Without new blocks the join is sent but can't be found on chain, which is the moment that
  // matters here.
  await world.mining('monad', false)
  void joinBrethel(guest, id)
  const isSent = async () =>
    (await readOutbox(monadChain(), guest.address)).some(({ state }) => state === 'taken')
  await vi.waitUntil(isSent, 10_000)

  await reload()
  const again = (await import('./members.ts')).joinBrethel(guest, id)
  // Gives the second call time to reach `untilSettled` while the first join is still open. Without
  // that wait it would find no join and write another.
  await pause(1500)
  await world.mining('monad', true)
  expect(await again).toBeUndefined()
  expect((await listPostsBy(guest.address, 10)).items).toHaveLength(1)
})

test('whoever loads the page anew while they found a group, and does it again, is told of the first', async () => {
  const founder = await newPersona()
  await world.mining('monad', false)
  // What the page still asks once it has gone gets no answer.
  const left = new AsyncLocalStorage<{ hasGone: boolean }>()
  const { fetch } = globalThis
  // Requests made within `left.run` hang for good once `hasGone` is set, while those of the new
  // page go through. The async context tells the two apart.
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) =>
    left.getStore()?.hasGone ? new Promise(() => {}) : fetch(...request),
  )
  const first = { hasGone: false }
  void left.run(first, () => foundBrethel(founder, { name: 'Once', about: 'Typed', open: true }))
  const isSent = async () =>
    (await readOutbox(monadChain(), founder.address)).some(({ state }) => state === 'taken')
  await vi.waitUntil(isSent, 10_000)

  first.hasGone = true
  await reload()
  const page = await import('./brethels.ts')
  const { listPostsBy: listed } = await import('#social/inscription/readPosts.ts')
  const again = () => page.foundBrethel(founder, { name: 'Once', about: 'Typed anew', open: true })
  // The text differs from the first one, so it is `once: 'brethel'` that catches the repeat, not
  // equal content.
  expect(await again()).toMatchObject({ is: 'unsent', error: { code: 'earlier-open' } })
  await world.mining('monad', true)
  await vi.waitUntil(async () => (await listed(founder.address, 10)).items.length === 1, 10_000)
  // That the earlier one landed is told a single time; the next call founds a group as asked.
  expect(await again()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect((await again()).is).toBe('done')
  expect((await page.foundBrethel(founder, { name: 'Another', about: '', open: true })).is).toBe('done')
})
