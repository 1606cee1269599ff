/*
 * Runs the group screens against a world from createWorld, whose fetch replaces the global one.
 * The setup founds one closed group, Quiet, in which guest was invited and joined, while stranger
 * joined uninvited; both wrote a post. The tests share this world and nothing resets it between
 * them, so what one writes is there for the next, and counts of members depend on their order.
 * Most absences are checked only after something else has appeared, because a page that is still
 * loading shows nothing either.
 */
import 'fake-indexeddb/auto'

import { fireEvent, screen, waitFor } from '@testing-library/react'
import type { Hex } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { unlistedCall } from '#chains/once.ts'
import { addPayment } from '#chains/payments.ts'
import { brethelInviteTopic } from '#core/social/records/topics.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { Section } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { callAs } from '#world/social/callAs.ts'
import { inscribeAs, topic } from '#world/social/inscribeAs.ts'
import { INSCRIPTIONS } from '#world/social/setUp.ts'
import { type World, createWorld } from '#world/world.ts'

import { Brethels } from './Brethels.tsx'
import { BrethelView } from './BrethelView.tsx'
import { FoundBrethelSheet } from './FoundBrethelSheet.tsx'

/**
 * Takes a single hex digit: 'a' gives 0x and forty times a, the length of an address.
 */
const addressOf = (digit: string): Hex => `0x${digit.repeat(40)}`
const [founder, guest, stranger] = [addressOf('a'), addressOf('b'), addressOf('e')]

let world: World
let id: Hex
beforeAll(async () => {
  world = await createWorld({ with: ['social'] })
  vi.stubGlobal('fetch', world.fetch)
  const engine = await world.evm('monad')
  // Puts w: 1 before the record's own fields and writes it as JSON. The kinds used with it are 11
  // for a group, 13 for an invitation and 12 for a join.
  const write = (author: Hex, record: object, kind: number, ref: Hex) =>
    inscribeAs(engine, author, { text: JSON.stringify({ w: 1, ...record }), kind, ref })
  // Closed, because the tests about invitations and strangers depend on it. The id comes back from
  // writing this record, so the invitation, the joins and the posts have to wait for it.
  const charter = { t: 'brethel', name: 'Quiet', about: '', open: false }
  ;({ id } = await write(founder, charter, 11, topic('brethels', 'registry')))
  // Only guest gets one. The stranger's join below is the same record, yet without an invitation
  // it stays a request.
  await write(founder, { t: 'invite' }, 13, brethelInviteTopic(id, guest))
  for (const author of [guest, stranger]) {
    await write(author, { t: 'join' }, 12, topic('brethel.members', id))
    const text = author === guest ? 'From the guest' : 'From the stranger'
    await inscribeAs(engine, author, { text, kind: 14, ref: topic('brethel.feed', id) })
  }
  useSocialStore.setState({ sharedState: 'ready' })
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

/**
 * The cast covers a writer without a keyring, which is enough where nothing is signed. The last
 * test founds a group and brings its own.
 */
const as = (address: Hex) => ({ writer: { address, persona: 0, accountId: 'hd:w1:0' } as Section['writer'] })
/**
 * A function, because id is set only in beforeAll: an element made while the module loads would
 * carry undefined.
 */
const open = () => <BrethelView id={id} onBack={() => undefined} />

test('in a closed group nobody sees who came uninvited, and they can’t write', async () => {
  const { unmount } = renderInSection(open(), as(stranger))
  await screen.findByText('You asked to join. The founder hasn’t invited you yet.')
  // Waits until the feed is there. Without this the check that the stranger's post is missing
  // would also pass on an empty page.
  await screen.findByText('From the guest')
  screen.getByText('Only members can write here.')
  expect(screen.queryByText('From the stranger')).toBeNull()
  // The stranger's join is already on record, so the page doesn't offer another.
  expect(screen.queryByRole('button', { name: 'Join' })).toBeNull()
  // Takes the first page away, since screen searches the whole document and would find the texts
  // of both.
  unmount()

  renderInSection(open(), as(guest))
  await screen.findByText('Member')
  await screen.findByRole('textbox', { name: 'Write to Quiet' })
})

test('an open page shows an invitation, then a new member and what they write, by itself', async () => {
  const engine = await world.evm('monad')
  const newcomer = addressOf('c')
  // findBy gives up after one second by default, too soon for a page that has to notice new
  // records by itself.
  const soon = { timeout: 10_000 }
  renderInSection(open(), as(newcomer))
  await screen.findByText(/^Its founder has to invite you/)
  await screen.findByText(/^2 members/)
  await inscribeAs(engine, founder, {
    text: '{"w":1,"t":"invite","n":"another"}',
    kind: 13,
    ref: brethelInviteTopic(id, newcomer),
  })
  await screen.findByRole('button', { name: 'Accept the invitation' }, soon)
  // Kept for its root, by which the retraction below names this record.
  const joined = await inscribeAs(engine, newcomer, {
    text: '{"w":1,"t":"join"}',
    kind: 12,
    ref: topic('brethel.members', id),
  })
  await screen.findByText(/^3 members/, {}, soon)
  await inscribeAs(engine, newcomer, { text: 'Hello all', kind: 14, ref: topic('brethel.feed', id) })
  expect(await screen.findByText('Hello all', {}, soon)).toBeTruthy()
  screen.getByText('From the guest')

  await callAs(engine, newcomer, {
    to: INSCRIPTIONS,
    source: 'social/Inscriptions',
    functionName: 'retract',
    args: [joined.root],
  })
  // Leaving adds no record that useNewUnder could report, so the page learns of it from the
  // refetch every 30 seconds. Forty seconds leave room for one whole interval.
  await screen.findByText(/^2 members/, {}, { timeout: 40_000 })
}, 90_000)

test('an open list shows a new group by itself', async () => {
  renderInSection(<Brethels />, as(guest))
  // Shows that the first read is over, so Loud, written afterwards, can only come from a later
  // one.
  await screen.findByText('Quiet')
  await inscribeAs(await world.evm('monad'), founder, {
    text: '{"w":1,"t":"brethel","name":"Loud","about":"","open":true}',
    kind: 11,
    ref: topic('brethels', 'registry'),
  })
  expect(await screen.findByText('Loud', {}, { timeout: 10_000 })).toBeTruthy()
})

test('in a closed group a stranger’s many posts don’t stand before the others’', async () => {
  const engine = await world.evm('monad')
  // Seventy posts by someone who doesn't count are newer than the guest's first one. If the feed
  // were cut to a page before strangers are left out, they could fill it and push that post off.
  for (let at = 0; at < 70; at++)
    await inscribeAs(engine, stranger, { text: `Junk ${at}`, kind: 14, ref: topic('brethel.feed', id) })
  await inscribeAs(engine, guest, { text: 'Still here', kind: 14, ref: topic('brethel.feed', id) })
  renderInSection(open(), as(guest))
  await screen.findByText('Still here')
  expect(await screen.findByText('From the guest')).toBeTruthy()
})

// Each row gives a view, a text that must show once the node answers again, and a claim that would
// be false while nothing can be read.
test.each([
  ['the list', <Brethels key="list" />, 'Quiet', 'No Brethels yet'],
  ['a group', open, 'From the guest', '0 members'],
])(
  'of %s that no node gives nothing is claimed, and it can be asked for again',
  async (_, view, there, claim) => {
    // Each eth_call gets a 503 until mend is called, however often it is tried again.
    const mend = world.fault('monad', { on: 'eth_call', status: 503, times: Infinity })
    renderInSection(typeof view === 'function' ? view() : view, as(guest))
    const name = /^(?:Retry|Try again)$/
    await screen.findAllByRole('button', { name })
    screen.getAllByText(/^Monad doesn’t answer/)
    // Checked after the notice has appeared, when the read has surely failed: an empty list or a
    // count of zero would then claim something nobody knows.
    expect(screen.queryByText(claim)).toBeNull()
    mend()
    // What is inside the group says by itself when it can't be read.
    const askAgain = () => {
      // Clicks whatever retry buttons there are in each round, as parts of the page fail
      // separately. getByText throws until the text is there, which sends waitFor round again.
      for (const button of screen.queryAllByRole('button', { name })) fireEvent.click(button)
      screen.getByText(there)
    }
    // With the default of 50 milliseconds the buttons would be clicked again before a read could
    // answer.
    await waitFor(askAgain, { interval: 1000 })
  },
)

test('a stranger’s call doesn’t count in a closed group', async () => {
  // Both calls carry the group's feed topic, so the author is what decides whether a call is
  // shown.
  const call = (author: Hex, note: string, digit: string) => ({
    id: `0x${digit.repeat(64)}`,
    author,
    ref: topic('brethel.feed', id),
    token: addressOf('c'),
    at: 1_800_000_000,
    block: 1,
    state: 'pending',
    note,
    retracted: false,
  })
  const file = {
    v: 1,
    updatedAt: 1_800_000_000,
    calls: [call(guest, 'Called by the guest', '1'), call(stranger, 'Called by the stranger', '2')],
  }
  // Only the calls file is made up here. Other requests go on to the world, because membership
  // still has to be read from it.
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) =>
    String(url).includes('social-calls') ? Response.json(file) : world.fetch(url, init),
  )
  renderInSection(open(), as(guest))
  fireEvent.click(await screen.findByRole('tab', { name: 'Calls' }))
  expect(await screen.findByText('Called by the guest')).toBeTruthy()
  expect(screen.queryByText('Called by the stranger')).toBeNull()
})

test('whoever leaves to add MON finds their group as they meant it: who may join can’t be changed later', () => {
  const sheet = () => <FoundBrethelSheet onClose={() => undefined} onFounded={() => undefined} />
  const { unmount } = renderInSection(sheet(), as(founder))
  fireEvent.change(screen.getByRole('textbox', { name: 'Name' }), { target: { value: 'Friends' } })
  fireEvent.click(screen.getByRole('button', { name: 'Those I invite' }))
  // Drops the component's own state, so what the second sheet shows can only come from the kept
  // drafts.
  unmount()
  renderInSection(sheet(), as(founder))
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Name' }).value).toBe('Friends')
  // Both choices have a button in any case; pressed tells which one was kept.
  expect(screen.getByRole('button', { name: 'Those I invite', pressed: true })).toBeTruthy()
})

test('whoever founds a group after one that landed unseen is told to look for it', async () => {
  const persona = { keyring: await fakeKeyring(), accountId: 'hd:w1:0', persona: 5 }
  const address = await personaAddress(persona)
  await world.fund('monad', address, '1')
  const payer = { network: 'monad', accountId: persona.accountId, payer: address }
  // A payment of the same account and payer under 'brethel', stored below as done. It stands for
  // an earlier founding that landed without being seen.
  const payment = {
    ...unlistedCall({ ...payer, once: 'brethel' }),
    id: 'monad:0x1',
    hash: '0x1',
    at: Date.now(),
  }
  await addPayment({ ...payment, end: { is: 'done', at: Date.now() } })

  const founded = vi.fn<() => void>()
  renderInSection(<FoundBrethelSheet onClose={() => undefined} onFounded={founded} />, {
    writer: { ...persona, address },
  })
  fireEvent.change(screen.getByRole('textbox', { name: 'Name' }), { target: { value: 'Once more' } })
  await confirmReview('Found it')
  await screen.findByText(/Look for it in the list/)
  // The first confirmation ended with the sentence about the earlier group and founded nothing.
  // The second goes through, which is why founded is expected exactly once.
  await confirmReview('Found it')
  await waitFor(() => expect(founded).toHaveBeenCalledOnce(), { timeout: 30_000 })
})
