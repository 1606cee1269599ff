/*
 * Runs two swaps in a test world and compares the newest history record with the change in
 * balance. The import puts an in-memory IndexedDB in place for the records.
 */
import 'fake-indexeddb/auto'

import { expect, onTestFinished, test } from 'vitest'

import { NEAR_USDC, WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { swapRecords } from '#portfolio/activity/swapRecords.ts'
import { followPayments } from '#send/followPayments.ts'

import { keepSwap, swapPayment } from './keepSwap.ts'
import { planNearSwap, runNearSwap } from './swap/planNearSwap.ts'
import { onNear, yocto } from './testing/onNear.ts'

const NEAR = { id: 'near', symbol: 'NEAR', decimals: 24 }
const USDC = { id: NEAR_USDC, symbol: 'USDC', decimals: 6 }

test('the history of a swap has what came, less the wallet’s fee', async () => {
  const { me, held, signer } = await onNear()
  // Following starts here, and the function it returns ends it after the test.
  onTestFinished(followPayments())
  for (const [from, to, amountRaw] of [
    [NEAR, USDC, yocto('5')],
    [USDC, { ...NEAR, id: WRAP_NEAR, symbol: 'wNEAR' }, 4_000_000n],
  ] as const) {
    const plan = await planNearSwap(me, { from, to, amountRaw, slippageBps: 100 })
    if (!plan) throw new Error('no route')
    // Read before the swap, so that the difference afterwards is what really came.
    const before = held(to.id)
    await keepSwap(swapPayment(signer.account, plan), (told) => runNearSwap(signer, plan, told))
    // Base units become coins: 2_500_000 of USDC, with 6 decimals, is 2.5. The second swap sends 4
    // USDC, hence its value of 4.
    const outAmount = expect.closeTo(Number(held(to.id) - before) / 10 ** to.decimals, 6)
    await expect
      .poll(async () => (await swapRecords())[0])
      .toMatchObject({ outSymbol: to.symbol, outAmount, usdValue: to === USDC ? outAmount : 4 })
  }
})
