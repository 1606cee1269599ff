import 'fake-indexeddb/auto'

import { beforeAll, expect, test } from 'vitest'

import { Declined } from '#app/ui/flow/flow.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { matchPayoutTarget, payoutTargets, type PayoutTarget } from '#send/pay/core/payoutTargets.ts'
import { costText } from '#send/pay/core/paySummary.ts'
import { routesWorld, walletWith } from '#swap/testing/inWorld.ts'
import type { World } from '#world/world.ts'

import { type PayPlan, planPayment } from './planPayment.ts'

const MIRA = '0x71c7656ec7ab88b098defb751b7401b5f6d89999'
const MON_USD = 0.04

let world: World
beforeAll(routesWorld((made) => (world = made)))

async function planned(dollars: number, chain: string, coinPrice: number | null = MON_USD) {
  const { account } = await walletWith(world, '5000 AUSD monad')
  const target = matchPayoutTarget(chain, payoutTargets()) as PayoutTarget
  const payment = {
    account: account as WalletAccount,
    target,
    to: MIRA,
    raw: BigInt(dollars * 1e6),
    note: '',
  }
  for (const [symbol, usd] of Object.entries({ MON: MON_USD, AUSD: 1, USDC: 1 })) world.price(symbol, usd)
  const plan = await planPayment(payment, coinPrice, new AbortController().signal)
  if (plan instanceof Declined) throw plan
  return plan
}

const wayOf = ({ route }: PayPlan) => `${route?.quote.provider} ${route?.isNamed ? 'names' : 'hides'} them`

test('the transaction itself says whom it pays, where that costs hardly more', async () => {
  expect(wayOf(await planned(50, 'base'))).toBe('debridge names them')
  expect(wayOf(await planned(10, 'base'))).toBe('relay hides them')
  // While nobody knows what MON is worth, its fee could be any sum.
  expect(wayOf(await planned(50, 'base', null))).toBe('relay hides them')
})

test('a bridge that would pay somebody else isn’t taken', async () => {
  const { lyingProviders } = world.feature('routes')
  lyingProviders.debridge = 'paysStranger'
  expect(wayOf(await planned(50, 'base'))).toBe('relay hides them')
  lyingProviders.debridge = 'paysLess'
  expect(wayOf(await planned(50, 'base'))).toBe('relay hides them')
  delete lyingProviders.debridge
})

test('the cost has the fees that the account pays in MON', async () => {
  const { summary } = await planned(50, 'base')
  expect(summary.costUsd).toBeCloseTo(0.5 + 50 - summary.receiveUsd, 1)
  expect(summary.coins * MON_USD).toBeCloseTo(0.5, 1)
  const direct = await planned(50, 'monad')
  expect([costText(direct.summary), direct.mostFee]).toEqual(['<$0.01', expect.any(BigInt)])
})
