/*
 * Throws random orders of creating, unlocking, locking, replacing, wiping, adding and reloading at
 * two tabs over one database, and checks what is left. A seed fixes the choices; play starts the
 * work without awaiting it, so that calls overlap, and meanwhile keeps book of which accounts must
 * survive and which tabs must be closed. Once all work has ended it compares the book with the
 * pages, the workers and the stored vault, and returns the faults as text. The database has to be
 * empty before each seed.
 */
import 'fake-indexeddb/auto'

import { beforeEach, expect, test } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'
import { randomOf } from '#lib/randomOf.ts'

import { openTestTab, type TestTab, testBrowser, testTabMemory } from './testing/testTab.ts'

const PASSWORD = 'a long password'

beforeEach(() => deleteKvDatabase())

/** Two tabs in which everything happens at any moment. What must hold is checked when all has come to rest. */
async function play(seed: number, backup: unknown): Promise<string[]> {
  const numbers = randomOf(seed)
  const random = (below: number) => Math.floor(numbers() * below)
  const browser = testBrowser()
  const memories = [testTabMemory(), testTabMemory()]
  const tabs = memories.map((memory) => openTestTab(browser, memory))
  const stopped: TestTab[] = []
  const running: Promise<unknown>[] = []
  const log: string[] = []
  /** Accounts that the wallet was said to have, since a wipe was last asked for. */
  let promised = new Set<string>()
  /** Whether the last thing that somebody asked of a tab was to close. */
  const closed = [false, false]
  /** The same, without what the other tab asked for. */
  const closedHere = [false, false]
  let wipes = 0
  const faults: string[] = []

  const start = (at: number, name: string, work: () => Promise<unknown>) => {
    log.push(`${at}:${name}`)
    // A refused call is no fault here: unlocking without a wallet may well reject. What counts is
    // the state at the end, and what watch sees.
    running.push(work().catch(() => undefined))
  }
  const keepsPromise = async (work: Promise<unknown>, tab: TestTab) => {
    const born = wipes
    const before = new Set(tab.wallet().accounts.map(({ id }) => id))
    await work
    // Only accounts that appeared during the work count, and only if no wipe was asked for
    // meanwhile: that wipe may rightly have taken them.
    if (born === wipes) for (const { id } of tab.wallet().accounts) if (!before.has(id)) promised.add(id)
  }

  // A page that was reloaded is no longer in tabs, so what it still shows is ignored.
  const watch = (at: number, tab: TestTab) =>
    tab.useWalletStore.subscribe(({ status }) => {
      // What the other tab asked for takes a moment to arrive.
      if (closedHere[at] && tabs[at] === tab && status === 'unlocked')
        faults.push(`shown in ${at} after ${log.length}`)
    })

  for (const [at, tab] of tabs.entries()) {
    watch(at, tab)
    start(at, 'boot', () => tab.wallet().boot())
  }
  const steps = 4 + random(10)
  for (let step = 0; step < steps; step += 1) {
    const at = random(2)
    const tab = tabs[at] as TestTab
    const wallet = tab.wallet()
    // Creating and unlocking have two of the eight numbers each, so they come up twice as often as
    // the rest.
    switch (random(8)) {
      case 0:
      case 1:
        closed[at] = false
        closedHere[at] = false
        start(at, 'create', async () => {
          await wallet.startCreate()
          await keepsPromise(wallet.finishCreate(PASSWORD), tab)
        })
        break
      case 2:
      case 3:
        closed[at] = false
        closedHere[at] = false
        start(at, 'unlock', () => wallet.unlock(PASSWORD))
        break
      case 4:
        closed[at] = true
        closedHere[at] = true
        start(at, 'lock', () => wallet.lock())
        break
      case 5:
        // Counted before the work starts, so that a replacement's own accounts are promised under
        // the new number, while those of work under way are dropped.
        wipes += 1
        promised = new Set()
        closed.fill(true)
        if (random(2) === 0) {
          closed[at] = false
          closedHere[at] = false
          start(at, 'replace', () => keepsPromise(wallet.replaceVault(backup, PASSWORD), tab))
        } else {
          closedHere[at] = true
          start(at, 'wipe', () => wallet.wipe())
        }
        break
      case 6:
        start(at, 'add', () => keepsPromise(wallet.addAccount(), tab))
        break
      case 7: {
        // The old page ends what it was doing, but no longer reaches the memory of its tab.
        stopped.push(tab)
        const memory = { ...(memories[at] ?? testTabMemory()) }
        memories[at] = memory
        const fresh = openTestTab(browser, memory)
        tabs[at] = fresh
        watch(at, fresh)
        start(at, 'reload', () => fresh.wallet().boot())
      }
    }
    const pause = random(4)
    // Without a pause the next step follows in the same turn; otherwise it waits up to 44 ms, so
    // that it may land inside the 5 ms that saving the kept password takes.
    if (pause > 0) await new Promise((resolve) => setTimeout(resolve, random(pause * 15)))
  }
  await Promise.all(running)
  await new Promise((resolve) => setTimeout(resolve, 20))
  for (const tab of tabs) await tab.wallet().refreshAccounts()

  const vault = await kvStore.get(appKeys.vault)
  for (const [at, tab] of tabs.entries()) {
    const { status } = tab.wallet()
    if ((await tab.keyring.state()).status !== status) faults.push(`page and worker differ in ${at}`)
    if (status === 'unlocked' && closed[at]) faults.push(`open in ${at}`)
    if (status === 'unlocked' && !vault) faults.push(`open without a vault in ${at}`)
  }
  for (const tab of [...tabs, ...stopped]) tab.stop()

  if (promised.size > 0) {
    // A new browser and memory have no kept password, so this tab must open the stored vault by
    // itself. A failed unlock leaves no accounts, which counts as lost.
    const later = openTestTab()
    await later.wallet().boot()
    await later
      .wallet()
      .unlock(PASSWORD)
      .catch(() => undefined)
    const kept = new Set(later.wallet().accounts.map(({ id }) => id))
    if ([...promised].some((id) => !kept.has(id))) faults.push('a wallet or an account is lost')
    later.stop()
  }
  return faults.map((fault) => `${fault}, seed ${seed}: ${log.join(' ')}`)
}

async function madeVault(): Promise<unknown> {
  const { wallet, stop } = openTestTab()
  await wallet().boot()
  await wallet().startCreate()
  await wallet().finishCreate(PASSWORD)
  const vault = await wallet().exportVaultBlob()
  stop()
  // The schedules start on an empty device; only the exported file remains.
  await deleteKvDatabase()
  return vault
}

test('no order of events opens a closed wallet or loses a vault', { timeout: 600_000 }, async () => {
  // With FIRST_SEED=7 and SEEDS=1 only the choices of seed 7 are played again. The moments depend
  // on real timers, so a rerun can still differ.
  const first = Number(process.env['FIRST_SEED'] ?? 1)
  const count = Number(process.env['SEEDS'] ?? 30)
  const backup = await madeVault()
  for (let seed = first; seed < first + count; seed += 1) {
    expect(await play(seed, backup)).toEqual([])
    await deleteKvDatabase()
  }
})
