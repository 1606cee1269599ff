import 'fake-indexeddb/auto'

import { afterAll, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { createWorld } from '#world/world.ts'

import { resolveStealth } from './resolveStealth.ts'
import { privatePeople } from './testing/privatePeople.ts'

const world = await createWorld({ with: ['stealth'] })
afterAll(() => world.close())
const { bob } = await privatePeople(world)
useSettingsStore.setState({ rpcOverrides: {} })
const [first = ''] = monadChain().rpcs

const asArgument = (name: string) => Buffer.from(name).toString('hex').padEnd(64, '0')

test.each([
  ['has not heard of them yet', 'b0b', bob.mailAddress],
  [
    'names somebody else',
    'ann',
    'The nodes name different keys for that address. Nothing was sent; try again later, or use another RPC.',
  ],
])('a name is paid to its owner or not at all, though the first node %s', async (_, answersFor, expected) => {
  vi.stubGlobal('fetch', (url: string, init: RequestInit & { body: string }) => {
    const lie = init.body.replaceAll(asArgument('bob'), asArgument(answersFor))
    return world.fetch(url, url.startsWith(first) ? { ...init, body: lie } : init)
  })
  const found = await resolveStealth('@bob').then(
    (recipient) => recipient?.owner,
    (refusal: Error) => refusal.message,
  )
  expect(found).toBe(expected)
})
