/*
 * Pins how a user's settings turn the chain list into the networks in use: the order of their RPC
 * addresses, which of them are on, and which one stays when two share a chain id. The tests spread
 * a few choices over one neutral settings object, so a result can be traced to those choices.
 * Expected addresses are mostly read from the real chain and provider lists, not copied here.
 */
import { expect, test } from 'vitest'

import { nodeProviders } from '#config/deployment/nodeProviders.ts'
import { CHAINS, type ChainDescriptor, chainById } from '#core/chains/chains.ts'

import { effectiveNetworks, enabledNetworks, isNetworkEnabled, type NetworkSettings } from './networks.ts'

/**
 * The managed RPC is on even here, so a relayed chain still gets a backend address in front until
 * a test turns that off.
 */
const untouched: NetworkSettings = {
  userNetworks: [],
  rpcOverrides: {},
  chainEnabled: {},
  chainIdOverrides: {},
  useManagedRpc: true,
  alchemyKey: '',
  heliusKey: '',
}

/**
 * On by default and unverified at once, so a test can show which of the two wins.
 */
const announced: ChainDescriptor = {
  id: 'soon',
  kind: 'evm',
  name: 'Soon',
  chainId: 1,
  gasToken: { symbol: 'SOON', decimals: 18 },
  rpcs: ['https://soon.example'],
  explorer: '',
  defaultEnabled: true,
  unverified: true,
}

function rpcs(id: string, settings: Partial<NetworkSettings>): readonly string[] | undefined {
  return effectiveNetworks({ ...untouched, ...settings }).find((chain) => chain.id === id)?.rpcs
}

test('the user’s own endpoint comes first, then the backend, then keyed providers, then the public ones', () => {
  const keys = { heliusKey: 'hk', alchemyKey: 'ak', rpcOverrides: { solana: 'https://mine.example' } }
  expect(rpcs('solana', keys)).toEqual([
    'https://mine.example',
    'http://localhost/rpc/solana',
    `${nodeProviders.helius}/?api-key=hk`,
    `${nodeProviders.alchemy('solana-mainnet')}/v2/ak`,
    ...(chainById('solana')?.rpcs ?? []),
  ])
})

test('an endpoint that is listed already only moves to the front', () => {
  const [first, second = '', ...rest] = chainById('monad')?.rpcs ?? []
  // Without the backend the override is the only addition: [b, a, b, c] keeps the first b and
  // becomes [b, a, c].
  expect(rpcs('monad', { useManagedRpc: false, rpcOverrides: { monad: second } })).toEqual([
    second,
    first,
    ...rest,
  ])
})

test('a network without choices of the user is the very same object', () => {
  const mantle = chainById('mantle')
  // `toContain` compares by identity, so an equal copy would fail.
  expect(effectiveNetworks(untouched)).toContain(mantle)
  expect(effectiveNetworks({ ...untouched, useManagedRpc: false })).toEqual(CHAINS)
})

test('an announced network stays off until its chain id is confirmed', () => {
  const on = { ...untouched, userNetworks: [announced], chainEnabled: { soon: true } }
  expect(isNetworkEnabled(on, announced)).toBe(false)
  const { unverified: _, ...confirmed } = { ...announced, chainId: 77 }
  // The user's networks follow the built-in ones, hence the last entry.
  expect(enabledNetworks({ ...on, chainIdOverrides: { soon: 77 } }).at(-1)).toEqual(confirmed)
})

test('switches of the user win over the default', () => {
  const ids = enabledNetworks({ ...untouched, chainEnabled: { blast: true, monad: false } }).map(
    (chain) => chain.id,
  )
  expect(ids).toContain('blast')
  expect(ids).not.toContain('monad')
  // No switch is set for this one, so its own default decides.
  expect(ids).not.toContain('arc-testnet')
})

test('a network that was added before it was built in is used once, unless the built-in one is off', () => {
  const added: ChainDescriptor = { ...announced, id: 'custom-5042', chainId: 5042, userAdded: true }
  const { unverified: _, ...own } = added
  const arcs = (chainEnabled: Record<string, boolean>) =>
    enabledNetworks({ ...untouched, userNetworks: [own], chainEnabled })
      .filter(({ chainId }) => chainId === 5042)
      .map(({ id }) => id)
  // Switching `arc` off takes it out before the built-in chain ids are collected, which lets the
  // added network through.
  expect([arcs({}), arcs({ arc: false })]).toEqual([['arc'], ['custom-5042']])
})
