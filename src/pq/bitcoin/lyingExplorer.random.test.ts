/*
 * Scans and plans against an explorer whose JSON answers are distorted, a new way for each seed. A
 * lie may stop a plan, but a plan that is made has to carry the true value. The vault is the same
 * in all runs, so each must leave it free for the next.
 */
import { expect, onTestFinished, test } from 'vitest'

import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { lyingFetch } from '#lib/testing/lyingFetch.ts'
import { createWorld } from '#world/world.ts'

import { createEsploraClient } from './chain/createEsploraClient.ts'
import { fundedVaultCoins } from './chain/fundedVaultCoins.ts'
import { scanPqbtcVault } from './chain/scanPqbtcVault.ts'
import { buildPlanRequest } from './spend/buildPlanRequest.ts'

// `RUNS=2000 npx vitest run lyingExplorer` looks further.

const RUNS = Number(process.env['RUNS'] ?? 30)
const FRIEND = 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu'

test('an explorer that lies at random gets no wrong value planned, and locks nothing', async () => {
  const world = await createWorld()
  onTestFinished(() => world.close())
  const vault = (await fakeKeyring()).pqbtc('hd:w1:0')
  const key = { network: 'mainnet', level: 'fast2', index: 0 } as const
  await world.fund('bitcoin', (await vault.issue(key)).address, '0.001')
  const sourceOf = (fetch: Fetch) =>
    createEsploraClient('/x/bitcoin/api', fetch, { spacingMs: 0, retries: 0 })
  const sums: number[] = []
  const planWith = async (fetch: Fetch) => {
    const source = sourceOf(fetch)
    const view = await scanPqbtcVault(vault, 'mainnet', source, true)
    // Noted before the early return, so views without a usable coin are checked too.
    sums.push(view.balance, view.rescue, view.unconfirmed)
    const [funded] = fundedVaultCoins(view)
    if (!funded) return undefined
    const previousTxHex = await source.txHex(funded.coin.txid)
    const wish = { to: FRIEND, amount: 'max', feeRate: 2, previousTxHex } as const
    const plan = await vault.plan(buildPlanRequest(view, funded, wish))
    // Otherwise the key would stay planned, and later runs would be refused for that reason
    // instead of for a lie.
    await vault.cancelPlan(plan)
    return plan.utxo.value
  }

  const planned = new Set<string | undefined>()
  for (let seed = 0; seed < RUNS; seed++) {
    const lying = lyingFetch(world.fetch, seed)
    // Raw transactions are no JSON; the key ring reads them itself.
    const fetch: Fetch = (url, init) =>
      typeof url === 'string' && url.endsWith('/hex') ? world.fetch(url, init) : lying(url, init)
    // A refusal or a failed request counts as no plan.
    planned.add(await planWith(fetch).catch(() => undefined))
  }
  // Both outcomes must occur: some runs stopped, others planned the full 0.001 BTC, which is
  // 100,000 satoshis.
  expect(planned).toEqual(new Set([undefined, '100000']))
  expect(sums.every((sum) => sum >= 0 && sum < Infinity)).toBe(true)
  // An honest explorer still gets its plan, so no run left the key locked.
  expect(await planWith(world.fetch)).toBe('100000')
})
