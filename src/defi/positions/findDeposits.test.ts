/*
 * Checks how the search for deposits turns the answers of several venues into `some`, `none` or
 * `unknown`, and whom it asks at all. The first tests use made-up venues, while those for Peer and
 * NEAR run against simulated services. A thread through them is that silence must not pass for
 * "nothing there".
 */
import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { stakeWithValidator } from '#near/stake/validatorStaking.ts'
import { onNear, yocto } from '#near/testing/onNear.ts'
import { readEscrowOrders } from '#send/ramps/cashOut/escrowOrders.ts'
import { FAUCET } from '#world/evm/places.ts'
import { createWorld } from '#world/world.ts'

import type { Venue } from './countPositions.ts'
import { askInTurn, findCashOuts, findNearStakes } from './findDeposits.ts'
import type { Count } from './openPositions.ts'

/**
 * Builds a venue on one network. An empty answer stands for a complete count of 0, and `silent`
 * for one that fails.
 */
const venue = (network: string, answer: Partial<Count> | 'silent'): Venue => ({
  networks: [network],
  count: async () => {
    if (answer === 'silent') throw new Error('503')
    return { count: 0, isWhole: true, ...answer }
  },
})

// One position settles the matter, even after a venue that failed. `none` needs a whole answer
// from everybody, so a single failure or a partial count of 0 leaves it `unknown`.
test.each([
  ['the last has some', [venue('monad', {}), venue('monad', 'silent'), venue('base', { count: 1 })], 'some'],
  ['nobody has any', [venue('monad', {}), venue('base', {})], 'none'],
  ['one is silent', [venue('monad', 'silent'), venue('base', {})], 'unknown'],
  ['one tells only a part', [venue('monad', { isWhole: false })], 'unknown'],
])('deposits where %s', async (_, venues, expected) => {
  expect(await askInTurn(venues, ['monad', 'base'], '0x0')).toBe(expected)
})

// The account used Monad alone and the venue takes money from Arbitrum, so nobody is left to ask,
// and that counts as `none`.
test('a venue on a network that the account never used hears nothing of it', async () => {
  const count = vi.fn<Venue['count']>()
  expect(await askInTurn([{ networks: ['arbitrum'], count }], ['monad'], '0x0')).toBe('none')
  expect(count).not.toHaveBeenCalled()
})

test('Peer hears only of who has signed something on Base, and its failure isn’t taken for no orders', async () => {
  const world = await createWorld({ real: ['base'] })
  onTestFinished(world.close)
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  // Looks through all requests so far, so the check for false has to come before the first call
  // that reaches Peer.
  const isAsked = () => world.requests.some(({ service }) => service === 'peer')
  expect(await findCashOuts('0x71C7656EC7ab88b098defB751B7401B5f6d8976F')).toEqual([])
  expect(isAsked()).toBe(false)
  // Paying out makes the faucet sign on Base. The receiver has signed nothing, which is why the
  // faucet is the one looked up next.
  await world.fund('base', '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', '1')
  expect(await findCashOuts(FAUCET)).toEqual([])
  expect(isAsked()).toBe(true)
  // `Response.json` answers with status 200, so the failure shows in the body alone and has to be
  // noticed there.
  const failed = async () => Response.json({ errors: [{ message: 'The database is busy.' }] })
  await expect(readEscrowOrders(FAUCET, failed)).rejects.toThrow('names no orders')
})

test('a stake with a NEAR validator is found, whichever device made it', async () => {
  const { signer, me } = await onNear()
  // Asked before staking as well, so that the later `some` can only come from the stake made in
  // between.
  expect(await findNearStakes(me)).toBe('none')
  await stakeWithValidator(signer, 'tidewater.pool.near', yocto('3'))
  expect(await findNearStakes(me)).toBe('some')
})
