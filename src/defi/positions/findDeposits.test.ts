import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { stakeWithValidator } from '#near/stake/validatorStaking.ts'
import { onNear, yocto } from '#near/testing/onNear.ts'

import type { Venue } from './countPositions.ts'
import { askInTurn, findNearStakes } from './findDeposits.ts'
import type { Count } from './openPositions.ts'

const venue = (network: string, answer: Partial<Count> | 'silent'): Venue => ({
  networks: [network],
  count: async () => {
    if (answer === 'silent') throw new Error('503')
    return { count: 0, isWhole: true, ...answer }
  },
})

test.each([
  ['the last has some', [venue('monad', {}), venue('monad', 'silent'), venue('base', { count: 1 })], 'some'],
  ['nobody has any', [venue('monad', {}), venue('base', {})], 'none'],
  ['one is silent', [venue('monad', 'silent'), venue('base', {})], 'unknown'],
  ['one tells only a part', [venue('monad', { isWhole: false })], 'unknown'],
])('deposits where %s', async (_, venues, expected) => {
  expect(await askInTurn(venues, ['monad', 'base'], '0x0')).toBe(expected)
})

test('a venue on a network that the account never used hears nothing of it', async () => {
  const count = vi.fn<Venue['count']>()
  expect(await askInTurn([{ networks: ['arbitrum'], count }], ['monad'], '0x0')).toBe('none')
  expect(count).not.toHaveBeenCalled()
})

test('a stake with a NEAR validator is found, whichever device made it', async () => {
  const { signer, me } = await onNear()
  expect(await findNearStakes(me)).toBe('none')
  await stakeWithValidator(signer, 'tidewater.pool.near', yocto('3'))
  expect(await findNearStakes(me)).toBe('some')
})
