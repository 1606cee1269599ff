import { afterEach, expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'

import { coinsPlaceFault } from './coinsPlaceFault.ts'

afterEach(() => void vi.unstubAllGlobals())

test('no service pays out to a name on NEAR that nobody has', async () => {
  const { world, account } = await phraseWallet()
  vi.stubGlobal('fetch', world.fetch)
  await world.fund('near', 'mira.near', '1')
  const faults = ['mria.near', 'mira.near', account.nearAddress].map((to) => coinsPlaceFault('near', to))
  expect(await Promise.all(faults)).toEqual([
    'That named account does not exist on NEAR.',
    undefined,
    undefined,
  ])
  world.fault('near', { status: 503, times: Infinity })
  expect(await coinsPlaceFault('near', 'mria.near')).toBeUndefined()
})
