/*
 * Checks that plans and cancels of one account run one after another, against a fake handle that
 * throws when a key is planned while it still holds a plan.
 */
import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import type { PqbtcPlan, PqbtcSpendRequest } from '#core/pq/bitcoin/vaultRecords.ts'
import { pause } from '#lib/pause.ts'

import { vaultPlans } from './vaultPlans.ts'

const KEY = { network: 'mainnet', level: 'fast2', index: 0, keyId: 'key' } as const

test('a key is free again before it plans anew, whether a person went back during the plan or after it', async () => {
  let held: string | undefined
  const plans = vaultPlans('mine', {
    plan: async ({ to }) => {
      await pause(5)
      if (held !== undefined) throw new Error(`The key holds the plan for ${held}`)
      held = to
      return { ...KEY, planId: to } as PqbtcPlan
    },
    cancelPlan: async () => {
      await pause(5)
      held = undefined
    },
    status: async () => [],
  })
  const make = (to: string, signal = new AbortController().signal) =>
    plans.make({ to } as PqbtcSpendRequest, signal)

  const leaving = new AbortController()
  const first = make('Ann', leaving.signal)
  // Gives the first plan time to start its 5 ms of work, so that the abort comes in the middle.
  await pause(1)
  leaving.abort()
  const second = await make('Ben')
  expect(await first).toBeUndefined()
  expect(second).toMatchObject({ planId: 'Ben' })

  // Deliberately not awaited: the next `make` must queue behind this cancel, or the fake throws.
  void plans.drop({ ...KEY, planId: 'Ben' })
  expect(await make('Cleo')).toMatchObject({ planId: 'Cleo' })
})
