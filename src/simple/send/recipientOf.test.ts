import 'fake-indexeddb/auto'

import { afterEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { lyingNode } from '#chains/testing/lyingNode.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { mailContactCard } from '#messaging/identity/mailContactCard.ts'
import { privatePeople } from '#privacy/stealth/testing/privatePeople.ts'

import { recipientOf } from './recipientOf.ts'

const { world } = await listeningWorld({ with: ['stealth'] })
const { ann, bob } = await privatePeople(world)
const { text: bobsCard } = await mailContactCard(bob)
useSettingsStore.setState({ rpcOverrides: {} })
const [first = ''] = monadChain().rpcs
afterEach(() => void vi.unstubAllGlobals())

const THIEF = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('an address that somebody wrote into a copy of Bob’s card is not called Bob', async () => {
  vi.stubGlobal('fetch', world.fetch)
  expect(await recipientOf(`${bobsCard}&w=${THIEF}`, true)).toEqual({ label: '0x71C7…976F', to: THIEF })
})

test.each([
  ['name', '@bob', 'none', bob.mailAddress],
  ['name', '@bob', 'resolve', 'nodes-disagree'],
  ['card', bobsCard, 'none', bob.mailAddress],
  ['card', bobsCard, 'lookup', 'nodes-disagree'],
])(
  'Bob’s %s never leads to Ann, though one of two nodes names her (%#)',
  async (_, name, functionName, expected) => {
    const lies = { resolve: ann.mailAddress, lookup: [`0x${'12'.repeat(32)}`, 5n, 1, 7n, 'ann'] }
    const say = () => lies[functionName as keyof typeof lies]
    const liar =
      functionName === 'none' ? world.fetch : lyingNode(world.fetch, { abi: MAIL_ABI, functionName, say })
    vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
      (url.startsWith(first) ? liar : world.fetch)(url, init),
    )
    const paid = recipientOf(name, true).then(
      (found) => found?.privately?.recipient,
      ({ code }: { code: string }) => ({ owner: code }),
    )
    expect(await paid).toMatchObject({ owner: expected })
  },
)
