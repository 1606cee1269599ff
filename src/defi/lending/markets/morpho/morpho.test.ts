import 'fake-indexeddb/auto'

import { erc4626Abi } from 'viem'
import { expect, test } from 'vitest'

import { evmClient } from '#chains/evm/evmClient.ts'
import { withLiar } from '#chains/testing/withLiar.ts'
import { AAVE, MORPHO_VAULTS } from '#config/deployment/lending.ts'
import { found, lendingWorld, refusal } from '#defi/lending/markets/testing/testLender.ts'
import { orThrow } from '#lib/outcome.ts'
import { DAY } from '#world/clock.ts'

import { getMorphoApys } from './getMorphoApys.ts'
import { depositMorpho, withdrawMorpho } from './morphoActions.ts'
import { readMorphoVaults, resolveMorphoVault } from './morphoReads.ts'

const { world, someoneWith } = await lendingWorld('morphoVaults')
const { unlisted } = world.feature('morphoVaults')

test('a pasted vault takes a deposit, earns, and gives back what its liquidity allows', async () => {
  const { lender, address, client, balance } = await someoneWith({ USDC: '1000' })
  const vault = await resolveMorphoVault(unlisted.toLowerCase(), client)
  expect(vault).toMatchObject({ address: unlisted, listed: false, asset: { symbol: 'USDC', decimals: 6 } })
  const read = async () => found((await readMorphoVaults(address, [vault], client, world.fetch))[0])
  expect(await withdrawMorpho(lender, vault, 'all')).toMatchObject(
    refusal('Nothing in this vault to withdraw.'),
  )

  orThrow(await depositMorpho(lender, vault, '1000'))
  await world.advance(365 * DAY)
  const { position, apy } = await read()
  expect(position).toBeCloseTo(1_078.7, 0)
  expect(apy).toBeGreaterThan(0.07)

  const engine = await world.evm('monad')
  await engine.write('lending/YieldVault', unlisted, 'drainTo', [300_000_000n])
  expect((await read()).maxWithdraw).toBe(300)
  expect(await withdrawMorpho(lender, vault, 'all')).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringMatching(/nothing was signed\. unknown error 0x[0-9a-f]{8}$/) },
  })
  await engine.write('lending/YieldVault', unlisted, 'seed', [10n ** 10n, 0n])
  orThrow(await withdrawMorpho(lender, vault, '200'))
  orThrow(await withdrawMorpho(lender, vault, 'all'))
  expect((await read()).shares).toBe(0n)
  expect(await balance('USDC')).toBeGreaterThan(1_078_000_000n)
}, 60_000)

test('from a vault that names no limit, everything can be withdrawn; from an empty one, nothing', async () => {
  const { lender, address, client } = await someoneWith({ USDC: '1000' })
  const vault = await resolveMorphoVault(unlisted, client)
  orThrow(await depositMorpho(lender, vault, '1000'))
  const { chain } = withLiar(lender.chain, { abi: erc4626Abi, functionName: 'maxWithdraw', say: () => 0n })
  const read = async () => found((await readMorphoVaults(address, [vault], evmClient(chain), world.fetch))[0])
  const { position, maxWithdraw } = await read()
  expect([position, maxWithdraw]).toEqual([expect.closeTo(1_000, 2), position])

  const engine = await world.evm('monad')
  await engine.write('lending/YieldVault', unlisted, 'drainTo', [0n])
  expect((await read()).maxWithdraw).toBe(0)
  await engine.write('lending/YieldVault', unlisted, 'seed', [10n ** 10n, 0n])
})

test.each([
  ['sells its shares too dear', 0n, 'give you less than you put in'],
  ['gives fewer shares than it says', 10n ** 12n, 'would pay less'],
])('a vault that %s isn’t even approved', async (_, shares, reason) => {
  const { lender, client, balance, allowance } = await someoneWith({ USDC: '1000' })
  const vault = await resolveMorphoVault(unlisted, client)
  const lie = { abi: erc4626Abi, functionName: 'previewDeposit', say: () => shares }
  const { chain } = withLiar(lender.chain, lie)
  expect(await depositMorpho({ ...lender, chain }, vault, '1000')).toMatchObject(
    refusal(expect.stringContaining(reason)),
  )
  expect([await balance('USDC'), await allowance('USDC', unlisted)]).toEqual([1_000_000_000n, 0n])
})

test('a vault that can’t be read is left out alone, and what is no vault isn’t added', async () => {
  const { address, client } = await someoneWith({})
  const noVault = { ...found(MORPHO_VAULTS[0]), address: AAVE.pool }
  const states = await readMorphoVaults(address, [noVault, ...MORPHO_VAULTS], client, world.fetch)
  expect(states.map(({ symbol }) => symbol)).toEqual(MORPHO_VAULTS.map(({ symbol }) => symbol))
  expect(states.some(({ unread }) => unread)).toBe(false)
  await expect(resolveMorphoVault('0x1234', client)).rejects.toThrow('That is not an EVM address.')
  await expect(resolveMorphoVault(AAVE.pool, client)).rejects.toThrow('No ERC-4626 vault at that address')
})

const item = (state: unknown, address: unknown = unlisted.toLowerCase()) => ({
  data: { vaults: { items: [null, { address, state }] } },
})

test.each([
  [item({ netApy: 0.04, apy: 0.05 }), 0.04],
  [item({ netApy: -1, apy: 0.06 }), 0.06],
  [item({ netApy: '0.04', apy: null }), undefined],
  [item({ netApy: 0.04 }, 'nobody'), undefined],
  [{ data: null }, undefined],
])('the yield in answer %# is the one after fees, or none', async (answer, apy) => {
  const apys = await getMorphoApys([unlisted], () => Promise.resolve(Response.json(answer)))
  expect(apys.get(unlisted)).toBe(apy)
})
