import { expect, onTestFinished, test, vi } from 'vitest'

import { hasBitcoinHistory } from '#chains/utxo/esplora.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { createWorld } from '#world/world.ts'

import { pqbtcDataSource } from './chain/pqbtcNetworks.ts'
import { scanPqbtcVault } from './chain/scanPqbtcVault.ts'
import { freeVaultIndex } from './spend/freeVaultIndex.ts'

const ACCOUNT = 'hd:w1:0'

/** A wallet that another device has used: this one knows nothing but the phrase. */
async function restored(paidIndex: number) {
  const world = await createWorld()
  onTestFinished(() => world.close())
  const earlier = (await fakeKeyring()).pqbtc(ACCOUNT)
  const { address } = await earlier.issue({ network: 'mainnet', level: 'fast2', index: paidIndex })
  await world.fund('bitcoin', address, '0.001')
  const vault = (await fakeKeyring()).pqbtc(ACCOUNT)
  const scan = (isQuick = false) => scanPqbtcVault(vault, 'mainnet', pqbtcDataSource('mainnet'), isQuick)
  return { world, address, scan }
}

test('a deposit that the first scan found is found by the quick ones, too', async () => {
  const { world, scan } = await restored(9)
  vi.stubGlobal('fetch', world.fetch)
  expect((await scan()).balance).toBe(100_000)
  expect((await scan(true)).balance).toBe(100_000)
})

test.each([
  ['the first explorer lags', '/x/bitcoin/', '[]', 200],
  ['the second is down', '/x/bitcoin-2/', '', 503],
])('while %s, an address that had its deposit isn’t handed out again', async (_, explorer, body, status) => {
  const { world, address, scan } = await restored(0)
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) =>
    url.includes(explorer) ? Promise.resolve(new Response(body, { status })) : world.fetch(url, init),
  )
  const view = await scan()
  expect([view.balance, freeVaultIndex(view, 'fast2', new Set())]).toEqual([100_000, 1])
  expect(await hasBitcoinHistory(address)).toBe(true)
})

test('a transaction that the first explorer lacks comes from the second', async () => {
  const hexOf = (url: string) => (url.includes('/x/bitcoin-2/') ? new Response('0200') : undefined)
  vi.stubGlobal(
    'fetch',
    async (url: string) => hexOf(url) ?? new Response('Transaction not found', { status: 404 }),
  )
  expect(await pqbtcDataSource('mainnet').txHex('ab'.repeat(32))).toBe('0200')
})

test.each([
  ['mainnet', 'no fee'],
  ['testnet4', 2],
] as const)('while %s has no estimate, the fee is %s', async (network, rate) => {
  vi.stubGlobal('fetch', async () => Response.json({}))
  const named = await pqbtcDataSource(network)
    .feeRate()
    .catch(() => 'no fee')
  expect(named).toBe(rate)
})
