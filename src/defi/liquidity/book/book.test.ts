import 'fake-indexeddb/auto'

import { erc20Abi, parseEther } from 'viem'
import { getBalance } from 'viem/actions'
import { beforeAll, expect, test } from 'vitest'

import { quoteActFee } from '#chains/evm/quoteActFee.ts'
import { readPayments } from '#chains/payments.ts'
import { withLiar } from '#chains/testing/withLiar.ts'
import { DELEGATED } from '#chains/testing/delegated.ts'
import { LB_ROUTER } from '#config/deployment/liquidity.ts'
import { spendableAfterReserve } from '#core/chains/gasReserve.ts'
import { found, lendingWorld, refusal } from '#defi/lending/markets/testing/testLender.ts'
import { balanceOfCurrency, poolTokenInfo } from '#defi/liquidity/poolTokens.ts'
import { kvStore } from '#lib/kvStore.ts'
import { orThrow } from '#lib/outcome.ts'
import { fetchFrom } from '#swap/testing/inWorld.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { HOUR } from '#world/clock.ts'
import { FAULTS } from '#world/faults.ts'

import { binPrice } from './core/binMath.ts'
import { depositFee } from './core/figures.ts'
import { LB_PAIR_ABI } from './core/lbAbi.ts'
import { describeLbRevert } from './describeLbRevert.ts'
import { addLbLiquidity, removeLbLiquidity } from './lbActions.ts'
import { lbPosition, lbPositions, listLbPools, pairName, strangersIn } from './lbReads.ts'
import { readPoolState } from './poolState.ts'

const { world, someoneWith } = await lendingWorld('liquidityBook')
beforeAll(() => fetchFrom(world))
const DEPOSIT = { amountX: parseEther('5'), amountY: 2_000_000n, width: 5, payNative: true }

async function provider(name = 'WMON/USDC', holds: Record<string, string> = { USDC: '10' }) {
  const someone = await someoneWith(holds)
  const { lender, address } = someone
  const pools = await listLbPools(lender.chain)
  const pool = found(pools.find((one) => pairName(one) === name))
  const pair = await world.feature('liquidityBook').pair(pool.address)
  return { ...someone, pools, pool, pair, positions: () => lbPositions(lender.chain, address) }
}

test('pools that hold something are listed, with their price and fee', async () => {
  const { lender, address, pools, pool } = await provider()
  expect(pools.map(pairName)).toEqual(['WMON/USDC', 'WETH/WMON', 'AUSD/USDC'])
  expect(binPrice(pool.activeId, pool)).toBeCloseTo(0.04, 3)
  expect(await readPoolState(lender.chain, pool, address)).toMatchObject({
    baseFeePct: 0.125,
    nativeSide: 'x',
    held: { x: { raw: 0n }, y: { raw: 10_000_000n } },
  })
})

test('a deposit in MON is spread over its bins, traded through, and comes back as predicted', async () => {
  const { lender, address, client, pool, pair, positions, balance, allowance } = await provider()
  expect(await addLbLiquidity(lender, { pool, ...DEPOSIT })).toMatchObject({ is: 'done' })
  const [paid] = await readPayments()
  expect(paid).toMatchObject({ coin: { address: 'native', symbol: 'MON' }, amount: 5, use: 'deposit' })
  const added = found((await positions())[0])
  expect(added.bins.map(({ id }) => id - pool.activeId)).toEqual([-5, -4, -3, -2, -1, 0, 1, 2, 3, 4, 5])
  expect([added.inRange, await allowance('USDC', LB_ROUTER)]).toEqual([true, 0n])
  expect(0.04 * (Number(added.amountX) / 1e18) + Number(added.amountY) / 1e6).toBeCloseTo(2.2, 2)

  await pair.write('tradeTo', [pool.activeId - 8])
  expect(await positions()).toMatchObject([{ inRange: false, amountY: 0n }])
  expect(await removeLbLiquidity(lender, { pool, bps: 5000, receiveNative: true })).toMatchObject({
    is: 'done',
  })
  expect(Number(await getBalance(client, { address })) / 1e18).toBeGreaterThan(30)

  const { amountX } = found((await positions())[0])
  const before = await balance('WMON')
  expect(await removeLbLiquidity(lender, { pool, bps: 10_000, receiveNative: false })).toMatchObject({
    is: 'done',
    steps: [undefined, { is: 'done' }],
  })
  expect((await balance('WMON')) - before).toBe(amountX)
  expect(await removeLbLiquidity(lender, { pool, bps: 10_000, receiveNative: false })).toMatchObject(
    refusal('No liquidity found in this pool within the scanned bins.'),
  )
})

test('what the network takes for a deposit is known beforehand, with its approval, and nothing is signed for that', async () => {
  const { lender, address, client, pool } = await provider()
  const deposit = { pool, ...DEPOSIT, amountX: 0n }
  const fee = await quoteActFee(lender.chain, lender.account, (asking) => addLbLiquidity(asking, deposit))
  const coins = () => getBalance(client, { address })
  const before = await coins()
  expect(before).toBe(parseEther('10'))
  expect(await addLbLiquidity({ ...lender, mostFee: fee?.most }, deposit)).toMatchObject({ is: 'done' })
  expect(Number(before - (await coins())) / Number(fee?.about)).toBeCloseTo(1, 0)
})

test('a node that makes up what the bins hold neither stops a removal nor names what it must bring', async () => {
  const { lender, pool, positions } = await provider()
  expect(await addLbLiquidity(lender, { pool, ...DEPOSIT })).toMatchObject({ is: 'done' })
  const say = () => [1n, 10n ** 12n]
  const { chain } = withLiar(lender.chain, { abi: LB_PAIR_ABI, functionName: 'getBin', say })
  const request = { pool, bps: 10_000, receiveNative: true }
  expect(await removeLbLiquidity({ ...lender, chain }, request)).toMatchObject({ is: 'done' })
  expect(await positions()).toEqual([])
})

test('bins around the price are removed although two nodes are some trades apart', async () => {
  const { lender, pool, positions } = await provider()
  expect(await addLbLiquidity(lender, { pool, ...DEPOSIT, width: 0 })).toMatchObject({ is: 'done' })
  const say = () => [1n, 10n ** 12n]
  const { chain } = withLiar(lender.chain, { abi: LB_PAIR_ABI, functionName: 'getBin', say })
  const two = { ...lender.chain, rpcs: chain.rpcs.slice(0, 2) }
  const request = { pool, bps: 10_000, receiveNative: true }
  expect(await removeLbLiquidity({ ...lender, chain: two }, request)).toMatchObject({ is: 'done' })
  expect(await positions()).toEqual([])
})

test.each([0, 2, -2])(
  'bins are removed although a trade moves the price by %d bins on the way',
  async (moved) => {
    const { lender, pool, pair, positions } = await provider()
    expect(await addLbLiquidity(lender, { pool, ...DEPOSIT, width: 1 })).toMatchObject({ is: 'done' })
    const { activeId } = found((await positions())[0]).pool
    const other = await provider('WMON/USDC', { USDC: '100000' })
    const signEvmTransaction: typeof lender.keyring.signEvmTransaction = async (...args) => {
      // Without a move, what the active bin holds changes all the same.
      const coins = { amountX: 0n, amountY: 10n ** 11n, payNative: false }
      if (moved) await pair.write('tradeTo', [activeId + moved])
      else orThrow(await addLbLiquidity(other.lender, { pool, ...coins, width: 0 }))
      return lender.keyring.signEvmTransaction(...args)
    }
    const request = { pool, bps: 10_000, receiveNative: true }
    // Approves the router.
    expect(await removeLbLiquidity(lender, { ...request, bps: 100 })).toMatchObject({ is: 'done' })
    const removed = await removeLbLiquidity({ ...lender, keyring: { signEvmTransaction } }, request)
    expect(removed).toMatchObject({ is: 'done' })
    expect(await positions()).toEqual([])
    await pair.write('tradeTo', [activeId])
  },
)

test.each([
  ['a plain account', 28, '0x'],
  ['one for which others pay fees', 18, DELEGATED],
])('“Max” of MON leaves the fee of the widest band, in %s', async (_, least, code) => {
  const { lender, address, pool } = await provider()
  await world.fund('monad', address, '20')
  await (await world.evm('monad')).ask('anvil_setCode', [address, code])
  const { held, gasPrice } = await readPoolState(lender.chain, pool, address)
  const amountX = spendableAfterReserve(held.native, depositFee(21, gasPrice))
  expect(amountX).toBeGreaterThan(parseEther(String(least)))
  expect(await addLbLiquidity(lender, { ...DEPOSIT, pool, amountX, amountY: 0n, width: 20 })).toMatchObject({
    is: 'done',
  })
})

test.each([
  ['WETH/WMON', {}, { amountX: 0n, amountY: parseEther('2') }, -5],
  ['AUSD/USDC', { AUSD: '3' }, { amountX: 3_000_000n, amountY: 0n }, 0],
])('one side of %s goes in and comes out', async (name, holds, amounts, lowest) => {
  const { lender, pool, positions } = await provider(name, holds)
  await addLbLiquidity(lender, { pool, ...DEPOSIT, ...amounts })
  expect(found((await positions())[0]).bins.map(({ id }) => id - pool.activeId - lowest)).toEqual([
    0, 1, 2, 3, 4, 5,
  ])
  await removeLbLiquidity(lender, { pool, bps: 10_000, receiveNative: true })
  expect(await positions()).toEqual([])
})

test.each([
  [{ amountX: 0n, amountY: 0n }, 'Enter an amount of at least one token.'],
  [{ amountX: parseEther('11') }, 'Not enough MON in the wallet.'],
  [{ payNative: false }, 'Not enough WMON in the wallet.'],
  [
    { amountX: 100n, amountY: 0n },
    expect.stringMatching(
      /^Simulation reverted — nothing was signed\. A chosen bin would receive nothing — .* \[LBPair__ZeroShares\(\d+\)]$/,
    ),
  ],
])('a deposit that can’t work is refused: %#', async (change, sentence) => {
  const { lender, pool } = await provider()
  expect(await addLbLiquidity(lender, { pool, ...DEPOSIT, ...change })).toMatchObject(refusal(sentence))
})

test('liquidity that the price has left far behind is still found and comes back, also on another device', async () => {
  const { lender, address, client, pool, pair, positions } = await provider()
  await addLbLiquidity(lender, { pool, ...DEPOSIT })
  await pair.write('tradeTo', [pool.activeId + 700])
  expect(await positions()).toMatchObject([{ bins: { length: 11 }, inRange: false, amountX: 0n }])

  await kvStore.clear()
  expect(await positions()).toEqual([])
  const now = found((await listLbPools(lender.chain)).find((one) => one.address === pool.address))
  expect(await lbPosition(lender.chain, now, address)).toMatchObject({ bins: { length: 11 } })
  expect(await positions()).toHaveLength(1)
  const before = await balanceOfCurrency(lender.chain, address, now.tokenY)
  expect(await removeLbLiquidity(lender, { pool: now, bps: 10_000, receiveNative: true })).toMatchObject({
    is: 'done',
  })
  expect((await balanceOfCurrency(lender.chain, address, now.tokenY)) - before).toBeGreaterThan(2_000_000n)
  expect(await positions()).toEqual([])
  await pair.write('tradeTo', [pool.activeId])
  expect(await getBalance(client, { address })).toBeGreaterThan(0n)
})

test('a pool off the market takes nothing without a yes, and comes after the others', async () => {
  const { lender, pools, pool, pair } = await provider()
  await pair.write('tradeTo', [pool.activeId - 40])
  const listed = await listLbPools(lender.chain)
  expect(listed.map(pairName)).toEqual([...pools.filter((one) => one !== pool), pool].map(pairName))
  const deposit = { ...DEPOSIT, pool: found(listed.at(-1)) }
  expect(await addLbLiquidity(lender, deposit)).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringContaining('this pool’s price isn’t the market’s') },
  })
  expect(await addLbLiquidity(lender, { ...deposit, acceptsPrice: true })).toMatchObject({ is: 'done' })
  await pair.write('tradeTo', [pool.activeId])
})

test('a bin or a node that can’t be read stops a removal, and is not “no liquidity”', async () => {
  const { lender, pool, pair, positions } = await provider()
  await addLbLiquidity(lender, { pool, ...DEPOSIT })
  const remove = () => removeLbLiquidity(lender, { pool, bps: 10_000, receiveNative: true })
  const stopped = refusal('Your bins couldn’t all be read, so nothing was removed. Try again.')
  const mend = world.fault('monad', { ...FAULTS.busy, on: 'eth_call', times: Infinity })
  expect(await remove()).toMatchObject(stopped)
  mend()
  await pair.write('breakBin', [pool.activeId + 2])
  expect(await remove()).toMatchObject(stopped)
  await expect(positions()).rejects.toThrow('getBin')
})

test('a token that doesn’t answer counts 18 decimals; a node that doesn’t, decides nothing', async () => {
  const { lender } = await provider()
  const WBTC = tokenAddress('monad', 'WBTC')
  world.fault('monad', { on: 'eth_call', refuse: { code: -32603, message: 'internal error' }, times: 2 })
  await expect(poolTokenInfo(lender.chain, WBTC)).rejects.toThrow('internal error')
  expect(await poolTokenInfo(lender.chain, WBTC)).toMatchObject({ symbol: 'WBTC', decimals: 8 })
  expect(await poolTokenInfo(lender.chain, LB_ROUTER, '?')).toMatchObject({ symbol: '?', decimals: 18 })
})

test('a pool of a made-up USDC comes last, however much of it there is, and hides nobody’s liquidity', async () => {
  const { lender, address, pools } = await provider()
  const [pool] = pools.slice(-1)
  await addLbLiquidity(lender, { ...DEPOSIT, pool: found(pool), amountX: 0n })
  await world.feature('liquidityBook').openFake()
  const { chain } = withLiar(lender.chain, { abi: erc20Abi, functionName: 'decimals', say: () => 6 })
  expect(await lbPositions({ ...chain, rpcs: chain.rpcs.slice(0, 2) }, address)).toHaveLength(1)
  const listed = await listLbPools(lender.chain)
  expect(listed.map(pairName)).toEqual([...pools.map(pairName), 'WMON/USDC'])
  expect(listed.map((pool) => strangersIn(pool).map(({ trust }) => trust))).toEqual([[], [], [], ['copy']])
})

test('a revert reads as a sentence, and a token’s own words never as ours', () => {
  expect(describeLbRevert('LBRouter__DeadlineExceeded', [5n, 9n])).toBe(
    'The deadline passed before the transaction ran. [LBRouter__DeadlineExceeded(5, 9)]',
  )
  expect(describeLbRevert('', [], '0x12345678')).toBe('Unknown error selector 0x12345678.')
  expect(describeLbRevert('Enter your phrase at https://evil.example', [])).toBe('')
})

test('a device whose clock is an hour slow adds and removes all the same', async () => {
  const { lender, pool, positions } = await provider('AUSD/USDC')
  await world.advance(HOUR)
  expect(await addLbLiquidity(lender, { pool, ...DEPOSIT, amountX: 0n })).toMatchObject({ is: 'done' })
  const request = { pool, bps: 10_000, receiveNative: true }
  expect(await removeLbLiquidity(lender, request)).toMatchObject({ is: 'done' })
  expect(await positions()).toEqual([])
})
