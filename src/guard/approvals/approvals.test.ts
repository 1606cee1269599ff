/*
 * Checks how allowances are rated and sorted, and how they are collected from the networks. The
 * rating tests call the pure functions with hand-made allowances and holdings. The scan test
 * replaces `fetch` with a simulated world, which is closed when the test finishes, and reads
 * allowances granted there beforehand.
 */
import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { LIFI, LIFI_ON_MONAD, PERMIT2, allowEarlier } from '#guard/testing/allowances.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld } from '#world/world.ts'

import { type TokenAllowance, allowanceSummary, assessAllowances } from './core/assessAllowances.ts'
import { scanAllowances } from './scanAllowances.ts'

const OWNER = '0x00000000000000000000000000000000000a11ce'

/**
 * `units` are whole tokens with 6 decimals, so 1000 becomes 1,000,000,000 raw; 'all' is the
 * largest 256-bit number. The `unlimited` flag is set by hand, as the scan's threshold plays no
 * part here.
 */
const allowance = (token: string, units: number | 'all', chainId = 'base'): TokenAllowance => ({
  chainId,
  chainName: chainId,
  token,
  tokenSymbol: token,
  tokenDecimals: 6,
  spender: PERMIT2,
  spenderLabel: 'Permit2',
  allowanceRaw: units === 'all' ? 2n ** 256n - 1n : BigInt(units) * 1_000_000n,
  unlimited: units === 'all',
})
const holding = (address: string, ui: number, usd: number | null) => ({ chainId: 'base', address, ui, usd })

// Columns are allowed, held, worth, then the expected exposure, level and reason. In the third row
// 10 of 50 tokens worth $125 are reachable: 10 × 2.5 = $25, which just reaches 'medium'.
test.each([
  [1000, 5000, 5000, 1000, 'medium', 'risk.capped'],
  [1000, 4, 8, 8, 'low', 'risk.capped'],
  [10, 50, 125, 25, 'medium', 'risk.capped'],
  ['all', 3, 500, 500, 'high', 'risk.unlimited'],
  ['all', 30, 30, 30, 'medium', 'risk.unlimited'],
  ['all', 7, null, 0, 'low', 'risk.unlimitedNoPrice'],
  [5, 7, null, 0, 'low', 'risk.noPrice'],
  ['all', 0, 0, 0, 'none', 'risk.notHeld'],
] as const)('%s allowed of %d held, worth %s', (units, ui, usd, exposureUsd, level, reason) => {
  // The addresses differ in case on purpose: the match must ignore it.
  const [risk] = assessAllowances([allowance('0xAB', units)], [holding('0xab', ui, usd)], () => true)
  expect(risk).toMatchObject({ exposureUsd, level, reason, freeToRevoke: level === 'none' })
})

test('the most exposed come first and the unused last, and unknown holdings make nothing unused', () => {
  // 'big' appears on two networks but is held only on Base. The one on 'silent', which `isKnown`
  // denies, must become unknown and not unused.
  const risks = assessAllowances(
    [
      allowance('sold', 'all'),
      allowance('big', 'all', 'silent'),
      allowance('small', 30),
      allowance('big', 'all'),
    ],
    [holding('small', 90, 90), holding('big', 2, 700)],
    (chainId) => chainId === 'base',
  )
  expect(risks.map(({ reason }) => reason)).toEqual([
    'risk.unlimited',
    'risk.capped',
    'risk.unknown',
    'risk.notHeld',
  ])
  // 'big' exposes its full $700 and 'small' 30 of 90 tokens worth $90, so $30: together 730.
  expect(allowanceSummary(risks)).toEqual({ totalExposureUsd: 730, highCount: 1, staleCount: 1 })
})

test('the scan finds each network’s own spenders, and names a network that gave no answer', async () => {
  const world = await createWorld()
  onTestFinished(() => world.close())
  vi.stubGlobal('fetch', world.fetch)
  await Promise.all(['monad', 'ethereum'].map((network) => world.fund(network, OWNER, '5')))
  // Exactly 2^200 must still count as limited; one more, on Ethereum below, as unlimited.
  await allowEarlier(world, { network: 'monad', owner: OWNER, spender: LIFI_ON_MONAD }, 2n ** 200n)
  await allowEarlier(world, { network: 'ethereum', owner: OWNER, spender: LIFI }, 2n ** 200n + 1n)
  // Both of Base's node routes fail without end, so no retry or fallback can get an answer.
  for (const nodes of ['base', 'rpc/base']) world.fault(nodes, { ...FAULTS.busy, times: Infinity })

  const { allowances, unread } = await scanAllowances({ evmAddress: OWNER })
  // Sorted by network id so that the expectation doesn't depend on the order of the networks.
  expect(allowances.toSorted((a, b) => a.chainId.localeCompare(b.chainId))).toMatchObject([
    { chainId: 'ethereum', tokenSymbol: 'USDC', spender: LIFI, unlimited: true },
    { chainId: 'monad', spender: LIFI_ON_MONAD, spenderLabel: 'LI.FI Diamond', unlimited: false },
  ])
  expect(unread).toEqual(['Base'])
})
