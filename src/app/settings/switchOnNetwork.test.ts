/*
 * Checks `switchOnNetwork` on the app's shared store, for a network that is off by default
 * (`blast`) and for one the user switched off (`base`).
 */
import 'fake-indexeddb/auto'

import { beforeEach, expect, test } from 'vitest'

import { enabledNetworks } from './networks.ts'
import { useSettingsStore } from './settings.ts'
import { switchOnNetwork } from './switchOnNetwork.ts'

const isShown = (chainId: string) =>
  enabledNetworks(useSettingsStore.getState()).some(({ id }) => id === chainId)

beforeEach(() => useSettingsStore.setState({ chainEnabled: { base: false } }))

test.each(['blast', 'base'])('money on its way to %s brings the network back into sight', async (chainId) => {
  expect(isShown(chainId)).toBe(false)
  switchOnNetwork(chainId)
  // The function returns before the change is stored, so the result has to be polled for.
  await expect.poll(() => isShown(chainId)).toBe(true)
})

test('a chain that is no network here changes nothing', () => {
  switchOnNetwork('bitcoin')
  expect(useSettingsStore.getState().chainEnabled).toEqual({ base: false })
})
