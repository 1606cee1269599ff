import { afterAll, afterEach, expect, test, vi } from 'vitest'

import { monad } from '#chains/evm/monad.ts'
import { confidentialTokens } from '#config/deployment/confidential.ts'
import { lyingNode } from '#chains/testing/lyingNode.ts'
import { createWorld } from '#world/world.ts'

import { registryV2Abi } from './confidentialAbis.ts'
import { isDeployed, wrapperFor } from './registrations.ts'

const world = await createWorld({ with: ['confidential', 'confidentialOlder'] })
afterAll(() => world.close())
afterEach(() => vi.unstubAllGlobals())
const [first = ''] = monad().rpcs
const { usdc, wmon } = confidentialTokens

/** The first node answers through `liar`, the others honestly. */
const withLiar = (liar: (url: string, init: RequestInit & { body: string }) => Promise<Response>) =>
  vi.stubGlobal('fetch', (url: string, init: RequestInit & { body: string }) =>
    (url.startsWith(first) ? liar : world.fetch)(url, init),
  )
const codeless = async (url: string, init?: RequestInit) =>
  JSON.stringify(init).includes('eth_getCode')
    ? Response.json({ jsonrpc: '2.0', id: 1, result: '0x' })
    : world.fetch(url, init)

test('no single node names the contract that takes a deposit, nor hides a version', async () => {
  vi.stubGlobal('fetch', world.fetch)
  const honest = await wrapperFor(2, usdc)
  expect(honest).toMatch(/^0x/)

  withLiar(lyingNode(world.fetch, { abi: registryV2Abi, functionName: 'wrappers', say: () => wmon }))
  expect(await wrapperFor(2, usdc)).toBe(honest)

  withLiar(codeless)
  expect([await isDeployed(3), await wrapperFor(2, usdc)]).toEqual([true, honest])
})

test('an address without code takes nothing', async () => {
  vi.stubGlobal('fetch', codeless)
  expect([await isDeployed(3), await wrapperFor(3, usdc), await wrapperFor(2, usdc)]).toEqual([
    false,
    null,
    null,
  ])
})
