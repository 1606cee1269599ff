import { expect, onTestFinished, test } from 'vitest'

import type { PqbtcKeyRef } from '#core/pq/bitcoin/vaultRecords.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { createWorld } from '#world/world.ts'

import { createEsploraClient } from './chain/createEsploraClient.ts'
import { fundedVaultCoins } from './chain/fundedVaultCoins.ts'
import { scanPqbtcVault } from './chain/scanPqbtcVault.ts'
import { runGrindSearch } from './search/runGrindSearch.ts'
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
    const scan = (handle = vault) => scanPqbtcVault(handle, 'mainnet', source, true)

    const key: PqbtcKeyRef = { network: 'mainnet', level: 'fast2', index: 0 }
    await world.fund('bitcoin', (await vault.issue(key)).address, '0.001')
    const [funded] = fundedVaultCoins(await scan())
    expect(funded).toMatchObject({ key: { ...key, state: 'funded' }, coin: { value: 100_000 } })
    const { txid, vout, value } = funded?.coin ?? { txid: '', vout: 0, value: 0 }

    const plan = await vault.plan({
      ...key,
      utxo: { txid, vout, value: String(value), previousTxHex: await source.txHex(txid) },
      to: FRIEND,
      amount: '60000',
      feeRate: 2,
      change: { level: 'fast2', index: 1 },
    })
    const { signal } = new AbortController()
    const found = await runGrindSearch(vault, key, inPageBackend(), {
      expectedTries: plan.expectedTries,
      signal,
    })
    await world.mining('bitcoin', false)
    const spend = await vault.sign(key, found.nonce, found.locktime)
    expect(await source.broadcast(spend.hex)).toBe(spend.txid)

    const change = 100_000 - 60_000 - 240 - Number(plan.fee)
    const sending = await scan()
    expect(sending).toMatchObject({ balance: change, unconfirmed: change, rescue: 0, next: { fast2: 2 } })
    expect(sending.keys[0]).toMatchObject({ state: 'sending', spendTxid: spend.txid, spendConfirmed: false })
    expect(sending.history).toMatchObject([
      { kind: 'withdrawal', txid: spend.txid, amount: 60_000, fee: Number(plan.fee) },
      { kind: 'deposit', amount: 100_000 },
    ])

    const feeAddress = await vault.feeAddress('mainnet')
    const feeTxid = await world.fund('bitcoin', feeAddress, '0.0002')
    const coins = [{ txid: feeTxid, vout: 0, value: '20000', previousTxHex: await source.txHex(feeTxid) }]
    const bump = await vault.bump({ ...key, coins, fee: '5000' })
    expect(await source.broadcast(bump.hex)).toBe(bump.txid)
    await world.mining('bitcoin', true)

    const restored = (await fakeKeyring()).pqbtc(ALICE)
    expect((await scan(restored)).keys[0]).toMatchObject({ state: 'spent', spendConfirmed: true })
    expect(await restored.highWater('mainnet', 'fast2')).toBe(0)
    await expect(
      restored.plan({
        ...plan,
        to: FRIEND,
        amount: 'max',
        change: null,
        utxo: { ...plan.utxo, previousTxHex: await source.txHex(txid) },
      }),
    ).rejects.toThrow(`already signed transaction ${spend.txid}`)
  },
)
