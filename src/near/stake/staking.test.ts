import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { getNearValidators } from '#chains/near/getNearValidators.ts'
import { addPayment, type Payment, readPayments } from '#chains/payments.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { onNear, yocto } from '#near/testing/onNear.ts'
import { DAY } from '#world/clock.ts'

import {
  metaPoolLiquidUnstake,
  metaPoolStake,
  metaPoolUnstake,
  metaPoolWithdraw,
  readMetaPool,
} from './metaPool.ts'
import { rankValidators } from './stakingPools.ts'
import {
  readMyStakes,
  readPoolInfo,
  stakeWithValidator,
  unstakeFromPool,
  withdrawFromPool,
} from './validatorStaking.ts'

const POOL = 'tidewater.pool.near'

const said = (outcome: NearOutcome) =>
  outcome.is === 'done' ? 'done' : `${outcome.is}: ${humanizeError(outcome.error)}`

test('NEAR goes into Meta Pool and comes back, half at once and half after the delay', async () => {
  const { signer, me, world, held } = await onNear()
  expect(said(await metaPoolStake(signer, yocto('0.5')))).toMatch(
    /^reverted: .*minimum deposit amount is 1 NEAR/,
  )
  await metaPoolStake(signer, yocto('13.8'))
  const state = await readMetaPool(me)
  expect(state).toMatchObject({ stNear: yocto('10'), liquidUnstakeFeeBps: 25 })

  const dearer = { ...state, stNearPrice: (state.stNearPrice * 1006n) / 1000n }
  expect((await metaPoolLiquidUnstake(signer, yocto('5'), dearer)).is).toBe('reverted')
  await metaPoolLiquidUnstake(signer, yocto('5'), state)
  await metaPoolUnstake(signer, yocto('5'), state)
  expect(await readMetaPool(me)).toMatchObject({
    stNear: 0n,
    unstakedWaiting: yocto('6.9'),
    canWithdraw: false,
  })
  await world.advance(2 * DAY)
  await metaPoolWithdraw(signer)
  expect(Number(held('near')) / 1e24).toBeCloseTo(20 - 6.9 * 0.0025, 2)
})

test('a stake stands in the list of payments, and an equal one after it landed unseen says so once', async () => {
  const { signer, held } = await onNear()
  const { account } = signer
  const stake = () => stakeWithValidator(signer, POOL, yocto('3'))
  expect(said(await stake())).toBe('done')
  const [first] = await readPayments()
  expect(first).toMatchObject({ amount: 3, use: 'stake', payer: account.nearAddress, end: { is: 'done' } })
  expect(said(await stake())).toBe('done')
  const left = held('near')

  // As after a reload.
  const { seen: _, ...unseen } = first as Payment
  await addPayment({ ...unseen, id: 'unseen', hash: 'unseen' })
  expect(said(await stake())).toMatch(/^unsent: .*went through after all/)
  expect(held('near')).toBe(left)
  expect(said(await stake())).toBe('done')

  // As after a long weekend, by when nodes have forgotten it.
  const { end: __, ...open } = unseen
  await addPayment({
    ...open,
    id: 'forgotten',
    hash: bytesToBase58(new Uint8Array(32)),
    at: Date.now() - 3 * DAY,
  })
  expect(said(await stake())).toMatch(/^unsent: Nobody can tell/)
  expect(said(await stake())).toBe('done')
})

test('a validator stake shows without the indexer, and is unstaked and withdrawn', async () => {
  const { signer, me, world, held } = await onNear()
  await stakeWithValidator(signer, POOL, yocto('8'))
  await unstakeFromPool(signer, POOL, yocto('3'))
  world.fault('fastnear', { status: 503 })
  expect(await readMyStakes(me)).toEqual({
    isComplete: false,
    positions: [{ poolId: POOL, staked: yocto('5'), unstaked: yocto('3'), canWithdraw: false }],
  })
  await unstakeFromPool(signer, POOL, 'all')
  await world.advance(2 * DAY)
  await withdrawFromPool(signer, POOL)
  expect(await readMyStakes(me)).toEqual({ isComplete: true, positions: [] })
  expect(held('near')).toBeGreaterThan(yocto('19.99'))
})

test.each([
  ['too-good.pool.near', 'whitelist. Refusing.'],
  ['sleepy.poolv1.near', 'has paused staking'],
  ['wrap.near', "isn't a NEAR staking pool"],
])('%s gets no stake', async (pool, why) => {
  const { signer, held } = await onNear()
  expect(said(await stakeWithValidator(signer, pool, yocto('1')))).toContain(why)
  expect(held('near')).toBe(yocto('20'))
})

test('only staking pools that were not slashed are listed, by stake and then by name', async () => {
  const { defi } = await onNear()
  const stake = String(yocto('12000000'))
  defi.near.validators.push(
    { account_id: 'slashed.pool.near', stake, is_slashed: true },
    { account_id: 'exchange.near', stake },
    { account_id: 'equal.poolv1.near', stake },
  )
  const ranked = rankValidators(await getNearValidators(), ' E ').map(
    ({ accountId }) => accountId.split('.')[0],
  )
  expect(ranked).toEqual(['aurora-borealis', 'equal', 'tidewater', 'sleepy', 'too-good'])
  expect(await readPoolInfo(POOL)).toEqual({ feePct: 7.5, paused: false, whitelisted: true })
})
