/*
 * Checks whom a name, a saved person or a contact card leads to, against a simulated world with
 * its own nodes. The world and bob are set up once and shared by the tests. Each test puts its own
 * `fetch` in place first, because a stub stays until the next one replaces it. To make a node lie,
 * the stub rewrites the name inside the request, so that the node answers truthfully about
 * somebody else.
 */
import 'fake-indexeddb/auto'

import { afterAll, expect, test, vi } from 'vitest'

import type { Contact } from '#app/contacts/contact.ts'
import { peopleOf, savedPeople } from '#app/contacts/people.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { shortAddress } from '#lib/format/address.ts'
import { mailContactCard } from '#messaging/identity/mailContactCard.ts'
import { createWorld } from '#world/world.ts'

import { resolvePerson, resolveStealth } from './resolveStealth.ts'
import { privatePeople } from './testing/privatePeople.ts'

const world = await createWorld({ with: ['stealth'] })
afterAll(() => world.close())
const { bob } = await privatePeople(world)
useSettingsStore.setState({ rpcOverrides: {} })
const [first = ''] = monadChain().rpcs

/**
 * A name as it stands in call data: its bytes in hex, filled up with zeros to a 32-byte word, so
 * bob becomes 626f62 and 58 zeros. The length is encoded separately, so a swapped name must be as
 * long as the real one; all those used here have three letters.
 */
const asArgument = (name: string) => Buffer.from(name).toString('hex').padEnd(64, '0')

test.each([
  ['has not heard of them yet', 'b0b', 1000, bob.mailAddress],
  ['never hears of them', 'b0b', Infinity, 'nodes-disagree'],
  ['names somebody else', 'ann', Infinity, 'nodes-disagree'],
])(
  'a name is paid to its owner or not at all, though one of two nodes %s',
  async (_, answersFor, forMs, expected) => {
    // With Infinity the sum stays Infinity, so that node never stops lying. With 1000 it tells the
    // truth after a second, and the lookup is expected to succeed.
    const until = Date.now() + forMs
    vi.stubGlobal('fetch', (url: string, init: RequestInit & { body: string }) => {
      const lie = init.body.replaceAll(asArgument('bob'), asArgument(answersFor))
      return world.fetch(url, url.startsWith(first) && Date.now() < until ? { ...init, body: lie } : init)
    })
    // Brings both ends down to one string, the owner's address or the error's code, so that one
    // table covers success and refusal.
    const found = await resolveStealth('@bob').then(
      (recipient) => recipient?.owner,
      ({ code }: { code: string }) => code,
    )
    expect(found).toBe(expected)
  },
)

test('one of two nodes can’t name the keys of somebody who has none', async () => {
  vi.stubGlobal('fetch', (url: string, init: RequestInit & { body: string }) => {
    // Asked about b00, the first node answers for bob and so offers real, payable keys. Only the
    // other node's answer exposes them.
    const lie = init.body.replaceAll(asArgument('b00'), asArgument('bob'))
    return world.fetch(url, url.startsWith(first) ? { ...init, body: lie } : init)
  })
  await expect(resolveStealth('@b00')).rejects.toMatchObject({ code: 'nodes-disagree' })
})

test('who is known is paid at their saved address or, where that can’t be paid privately, by their messages', async () => {
  vi.stubGlobal('fetch', world.fetch)
  const address = `0x${'7'.repeat(40)}`
  const contact = { id: 'c', label: 'Bob', kind: 'evm', address, createdAt: 1 } as const
  const paid = async (known: Partial<Contact>) => {
    const [bobs] = peopleOf(savedPeople([{ ...contact, ...known }]))
    return bobs && resolvePerson(bobs)
  }
  // Nothing is published for the saved address and no messages are tied to the contact, so there
  // is no private way to pay.
  expect(await paid({})).toBeNull()
  const tied = [{ address: bob.mailAddress, name: '@bob' }]
  expect(await paid({ tied })).toMatchObject({ owner: bob.mailAddress, label: 'Bob' })
  // Without the @ it is looked for among known people, and none are handed over here, though a bob
  // does exist under that public name.
  await expect(resolveStealth('bob')).rejects.toThrow('Nobody you know is called bob')
})

test('a contact card is enough to pay its owner, who isn’t called by the name that it gives', async () => {
  vi.stubGlobal('fetch', world.fetch)
  const { text } = await mailContactCard(bob)
  expect(await resolveStealth(text)).toMatchObject({
    owner: bob.mailAddress,
    label: shortAddress(bob.mailAddress),
  })
})
