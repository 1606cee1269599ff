import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'

import { queryClient } from '#app/storage/queryClient.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { keyring } from '#keyring/client/keyring.ts'

import { findNextAccounts, settleNextAccount } from './findNextAccounts.ts'

test('an account with money is offered behind an empty one, until somebody has answered', async () => {
  const { world, ...known } = await phraseWallet()
  // Every chain that was made for tests has paid to these two.
  const [account, friend] = [known.account, known.friend].map((one) => ({ ...one, evmAddress: someone() }))
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) })
  vi.stubGlobal('fetch', world.fetch)
  const nextAccounts = async () => [account, friend]
  const refuse = () => Promise.reject(new Error('There is no such account.'))
  Object.assign(keyring, { nextAccounts, getMoneroViewCredentials: refuse, quantusAccountInfo: refuse })
  const { origin } = await world.listen()
  const midnight = `${origin.replace('http', 'ws')}/x/midnight`
  vi.stubGlobal('WebSocket', function open(_url: string, protocol: string) {
    return new WebSocket(midnight, protocol)
  })
  const look = () => findNextAccounts('w1')
  await world.fund('xrp', known.friend.xrpAddress, '30')
  const answers = world.fault('xrp', { drop: true, times: Infinity })
  expect(await look()).toEqual([])
  answers()
  // Whoever is silent isn't asked at each start.
  expect(await look()).toEqual([])
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 25 * 3_600_000)
  queryClient.clear()
  expect(await look()).toEqual([account, friend])
  // An empty one is looked at once.
  expect([...stored.values()]).toEqual(['settled', 'used'])
  if (friend) settleNextAccount(friend)
  expect(await look()).toEqual([])
})
