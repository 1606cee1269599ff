/*
 * Takes one vault key through its whole life against a simulated chain: funding, scan, plan,
 * search, spend, fee bump, and a second keyring that has to find the result again. Each step feeds
 * the next, so the order matters: the scan yields the coin, the plan needs that coin and its
 * previous transaction, and the search needs the plan's expected tries. The world's mining switch
 * decides which states the scans in between can see.
 */
import { expect, onTestFinished, test } from 'vitest'

import { landed } from '#chains/testing/landed.ts'
import type { PqbtcKeyRef } from '#core/pq/bitcoin/vaultRecords.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { createWorld } from '#world/world.ts'

import { createEsploraClient } from './chain/createEsploraClient.ts'
import { type FundedCoin, fundedVaultCoins } from './chain/fundedVaultCoins.ts'
import { scanPqbtcVault } from './chain/scanPqbtcVault.ts'
import { runGrindSearch } from './search/runGrindSearch.ts'
import { buildPlanRequest } from './spend/buildPlanRequest.ts'
import { bumpPqbtcSpend, planPqbtcBump } from './spend/bumpPqbtcSpend.ts'
import { PqbtcNeedsFeeCoins } from './spend/PqbtcNeedsFeeCoins.ts'
import { spendCost } from './spend/spendForm.ts'
import { spendPqbtcPlan } from './spend/spendPqbtcPlan.ts'
import { inPageBackend } from './testing/inPageBackend.ts'

const ALICE = 'hd:w1:0'
const FRIEND = 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu'

test(
  'a deposit is found, spent at the fastest level, sped up, and known to a restored wallet',
  { timeout: 120_000 },
  async () => {
    const world = await createWorld()
    onTestFinished(() => world.close())
    const source = createEsploraClient('/x/bitcoin/api', world.fetch, { spacingMs: 0 })
    const vault = (await fakeKeyring()).pqbtc(ALICE)
    // Scans through the first handle unless another is given, as the restored one is at the end.
    const scan = (handle = vault) => scanPqbtcVault(handle, 'mainnet', source, true)

    const key: PqbtcKeyRef = { network: 'mainnet', level: 'fast2', index: 0 }
    await world.fund('bitcoin', (await vault.issue(key)).address, '0.001')
    const view = await scan()
    const [funded] = fundedVaultCoins(view) as [FundedCoin]
    expect(funded).toMatchObject({ key: { ...key, state: 'funded' }, coin: { value: 100_000 } })
    const { txid } = funded.coin

    const wish = { to: FRIEND, amount: 60_000n, feeRate: 2 }
    const previousTxHex = await source.txHex(txid)
    const plan = await vault.plan(buildPlanRequest(view, funded, { ...wish, previousTxHex }))
    // The cost worked out from the form alone must equal the keyring's plan, in size and in fee.
    expect(spendCost({ ...key, ...wish })).toEqual({ vsize: plan.vsize, fee: BigInt(plan.fee) })
    const { signal } = new AbortController()
    const found = await runGrindSearch(vault, key, inPageBackend(), {
      expectedTries: plan.expectedTries,
      signal,
    })
    // Without new blocks the spend stays unconfirmed, which the scan and the bump below depend on.
    await world.mining('bitcoin', false)
    const spend = { plan, from: funded.key.address, toAddress: FRIEND }
    const sent = await spendPqbtcPlan(vault, source, spend, found)
    // The send can't end as confirmed here, so "unsure" is the expected end. Throwing also narrows
    // the type, so that the hash can be read.
    if (sent.is !== 'unsure') throw new Error(`Ended as ${sent.is}.`)
    const { hash, onItsWay } = sent
    expect(onItsWay).toBe(true)

    // In sats: the deposit of 0.001 BTC is 100,000, which leaves 39,760 less the plan's fee.
    const change = 100_000 - 60_000 - 240 - Number(plan.fee)
    const sending = await scan()
    // Index 1 is the receive address, which a payer may already have.
    expect(sending).toMatchObject({ balance: change, unconfirmed: change, rescue: 0, next: { fast2: 3 } })
    expect(sending.keys[0]).toMatchObject({
      state: 'sending',
      spendTxid: hash,
      spendConfirmed: false,
      payment: { to: FRIEND, sats: '60000' },
    })
    expect(sending.history).toMatchObject([
      { kind: 'withdrawal', txid: hash, amount: 60_000, fee: Number(plan.fee) },
      { kind: 'deposit', amount: 100_000 },
    ])

    // The same bump is refused while the fee address holds nothing, and can be planned once coins
    // have arrived there.
    await expect(planPqbtcBump(vault, source, key, 10)).rejects.toThrow(PqbtcNeedsFeeCoins)
    await world.mining('bitcoin', true)
    await world.fund('bitcoin', await vault.feeAddress('mainnet'), '0.0002')
    const bump = await planPqbtcBump(vault, source, key, 10)
    await landed(await bumpPqbtcSpend(vault, source, bump))

    const restored = (await fakeKeyring()).pqbtc(ALICE)
    expect((await scan(restored)).keys[0]).toMatchObject({ state: 'spent', spendConfirmed: true })
    // As far as the change.
    expect(await restored.highWater('mainnet', 'fast2')).toBe(2)
    // Asks for a different payment from the same coin. The refusal must name the first spend's
    // hash, although this handle never signed it.
    await expect(
      restored.plan({
        ...plan,
        to: FRIEND,
        amount: 'max',
        change: null,
        utxo: { ...plan.utxo, previousTxHex },
      }),
    ).rejects.toThrow(`already signed transaction ${hash}`)
  },
)
