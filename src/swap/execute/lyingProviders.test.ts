// Every provider's twin in the local world: nothing beyond what was confirmed leaves unnamed, and no honest one is refused.

import 'fake-indexeddb/auto'

import { beforeAll, expect, test } from 'vitest'

import { providerQuote, routesWorld, walletWith } from '#swap/testing/inWorld.ts'
import { trade } from '#swap/testing/trades.ts'
import type { World } from '#world/world.ts'

import { executeQuote } from './executeQuote.ts'

let world: World
beforeAll(routesWorld((made) => (world = made)))

const PROVIDERS = [
  ['lifi', 'lifi', '2000 MON monad'],
  ['relay', 'relay', '2000 MON monad'],
  ['monorail', 'monorail', '2000 MON monad'],
  ['openOcean', 'openocean', '0.05 ETH ethereum'],
  ['zeroEx', 'zerox', '0.05 ETH base'],
  ['symbiosis', 'symbiosis', '0.05 ETH base'],
] as const
const LIES = ['takesMore', 'paysLess', 'paysStranger', 'otherCoin'] as const

test.each(PROVIDERS)('%s', async (name, id, pay) => {
  const { lyingProviders } = world.feature('routes')
  const run = async (habit: (typeof LIES)[number] | 'peopleOnly' | 'steals') => {
    const wallet = await walletWith(world, pay)
    const request = trade(pay, 'USDC', wallet.owner)
    lyingProviders[name] = habit
    const quote = await providerQuote(world, id, request).catch(() => undefined)
    delete lyingProviders[name]
    const outcome = quote && (await executeQuote(quote, { ...wallet, request }))
    return { outcome, signed: wallet.signed.length }
  }
  for (const lie of LIES) expect((await run(lie)).signed, lie).toBe(0)
  expect((await run('peopleOnly')).outcome).toMatchObject({ is: 'done', deal: { breach: undefined } })
  expect((await run('steals')).outcome).toMatchObject({ is: 'done', deal: { breach: { is: 'paidLess' } } })
})
