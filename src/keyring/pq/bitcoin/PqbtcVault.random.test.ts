/*
 * Plays two tabs that plan, sign, cancel, resend and bump with one key on one shared store, and
 * checks that no more than one transaction is ever signed. Each vault works on a store wrapped by
 * unsteady, whose steps wait at a turnstile and sometimes crash. All chance comes from a seeded
 * generator, so a failing seed can be played again. A second test uses the same turnstile without
 * crashes to check the high-water mark.
 */
import { expect, onTestFinished, test, vi } from 'vitest'

import { addressToScript } from '#core/pq/bitcoin/transaction/addressToScript.ts'
import type { PqbtcSpendRequest } from '#core/pq/bitcoin/vaultRecords.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { type Random, randomOf } from '#lib/randomOf.ts'
import { isUserError } from '#lib/UserError.ts'

import type { LedgerStore } from './pqbtcLedger.ts'
import { coinFor, findLocktime, keyRef, regtestVault } from './testing/regtestVault.ts'

/** `RUNS=5000 npx vitest run PqbtcVault.random` looks further. */
const RUNS = Number(process.env['RUNS'] ?? 30)

/**
 * Tells a staged death of a tab from a real failure, which must end the test.
 */
class Crash extends Error {}

/** Lets the tabs go on one step of the store at a time, each time another by chance. */
function turnstile(random: Random, tabs: number) {
  let open = tabs
  const waiting: (() => void)[] = []
  const letOneIn = () => {
    // Nobody goes in until all open tabs wait. With two tabs, the first to arrive is held until
    // the second comes, and then one of them is drawn. The order thus hangs on the seed and not on
    // how fast a promise settles.
    if (waiting.length === open) waiting.splice(Math.floor(random() * open), 1)[0]?.()
  }
  return {
    step: () =>
      new Promise<void>((resolve) => {
        waiting.push(resolve)
        letOneIn()
      }),
    leave: () => {
      // The tab that stays may be waiting already. Without another look at the smaller count it
      // would wait forever.
      open -= 1
      letOneIn()
    },
  }
}

/** A store whose tab sometimes dies, before or after a step. */
function unsteady(store: LedgerStore, random: Random, turn: () => Promise<void>): LedgerStore {
  const step = async <Result>(work: () => Promise<Result>): Promise<Result> => {
    await turn()
    // One draw decides both cases: below 0.02 the tab dies before the work, from 0.02 up to 0.04
    // after it. In the second case the store has changed, but the caller never learns of it.
    const luck = random()
    if (luck < 0.02) throw new Crash()
    const result = await work()
    if (luck < 0.04) throw new Crash()
    return result
  }
  return {
    get: (key) => step(() => store.get(key)),
    update: (key, change) => step(() => store.update(key, change)),
    del: (key) => step(() => store.del(key)),
  }
}

const KEY = keyRef(0)
const FEE_SCRIPT = bytesToHex(addressToScript(regtestVault().feeAddress('regtest'), 'regtest'))

/** Three payments of one coin that exclude each other. */
const REQUESTS = [2, 3, 4].map((feeRate): PqbtcSpendRequest => ({
  ...KEY,
  utxo: coinFor(regtestVault().lock(KEY).scriptPubKey, 100_000),
  to: 'bcrt1qqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqdku202',
  amount: feeRate === 2 ? 'max' : '50000',
  feeRate,
  change: feeRate === 2 ? null : { level: 'fast2', index: feeRate },
}))

/**
 * Shared by all seeds. It holds promises rather than results, so that two tabs with the same plan
 * wait for one search.
 */
const found = new Map<string, Promise<number>>()

/** Searches don't depend on the order of events, so each is made once. */
function locktimeFor(request: PqbtcSpendRequest, planId: string, nonce: number): Promise<number> {
  const name = `${planId}/${nonce}`
  const known = found.get(name)
  if (known) return known
  // This vault doesn't use the run's store, so a search takes no turn at the turnstile and can't
  // crash. The other tab is held back until it ends.
  const vault = regtestVault()
  const searching = vault.plan(request).then(() => findLocktime(vault, request, nonce))
  found.set(name, searching)
  return searching
}

async function run(seed: number): Promise<number> {
  const random = randomOf(seed)
  const pick = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)] as Item
  const store = memoryStore()
  /** Every transaction that left with a signature. */
  const signed = new Set<string>()
  const { step, leave } = turnstile(random, 2)

  const tab = async () => {
    const vault = regtestVault(unsteady(store, random, step))
    const request = pick(REQUESTS)
    const acts = [
      async () => {
        // Whoever wants to pay drops what is in the way.
        const { planId } = await vault.plan(request).catch(async () => {
          await vault.cancelPlan(KEY)
          return vault.plan(request)
        })
        // Two nonces make two different transactions possible even from one plan.
        const nonce = pick([1, 2])
        const locktime = await locktimeFor(request, planId, nonce)
        signed.add((await vault.sign(KEY, nonce, locktime)).txid)
      },
      async () => vault.cancelPlan(KEY),
      async () => {
        const spend = await vault.resend(KEY)
        if (spend) signed.add(spend.txid)
      },
      async () => {
        const coins = [coinFor(FEE_SCRIPT, 20_000)]
        // The parent is the vault's own spend, so it counts as signed like the others.
        signed.add((await vault.bump({ ...KEY, coins, fee: '500' })).parentTxid)
      },
    ]
    for (let act = 0; act < 3; act++) {
      try {
        // Paying is listed twice and so drawn in two of five cases, which lets more runs reach a
        // signature.
        await pick([...acts, acts[0] as () => Promise<void>])()
      } catch (error) {
        // Refusals are expected, since the tabs get in each other's way. The tab goes on with its
        // next act, as after a reload.
        if (!(error instanceof Crash) && !isUserError(error)) throw error
      }
    }
  }

  // A tab leaves even when it fails, or the other would never get its turn.
  await Promise.all([tab().finally(leave), tab().finally(leave)])
  // The set holds transaction ids, so sending the same spend again counts once.
  if (signed.size > 1) throw new Error(`seed ${seed}: one key signed ${[...signed].join(' and ')}`)
  return signed.size
}

test(
  'however two tabs, crashes, bumps and cancels fall together, a key signs one spend',
  { timeout: 60_000 + 500 * RUNS },
  async () => {
    // Old browsers have no locks between tabs. The ledger alone must hold.
    vi.stubGlobal('navigator', { locks: { request: (_: string, work: () => unknown) => work() } })
    onTestFinished(() => void vi.unstubAllGlobals())
    let signed = 0
    for (let seed = 0; seed < RUNS; seed++) signed += await run(seed)
    // Guards against a test that passes because nothing was ever signed. A run gives 0 or 1, so 30
    // runs need at least 16 signatures.
    expect(signed).toBeGreaterThan(RUNS / 2)
  },
)

test('two tabs that hand out keys never lower the mark', async () => {
  for (let seed = 0; seed < 100; seed++) {
    const random = randomOf(seed)
    const store = memoryStore()
    const { step, leave } = turnstile(random, 2)
    const tab = async () => {
      // A luck of 1 is above both limits, so no step crashes here.
      const vault = regtestVault(unsteady(store, () => 1, step))
      const { index } = await vault.issue(keyRef(Math.floor(random() * 12)))
      return index
    }
    const issued = await Promise.all([tab().finally(leave), tab().finally(leave)])
    // The seed stands on both sides only to show up in the message of a failure. If the tabs issue
    // 9 and 4, the mark must be 9, whichever wrote last.
    expect([seed, await regtestVault(store).highWaterMark('regtest', 'fast2')]).toEqual([
      seed,
      Math.max(...issued),
    ])
  }
})
