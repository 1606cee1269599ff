import { PQSB_LAYOUTS, type PqbtcLayouts } from '#core/pq/bitcoin/layouts/layouts.ts'
import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import { SEARCH_LOCKTIME_BASE } from '#core/pq/bitcoin/search/searchSpace.ts'
import { serializeTx, txidOf, type VaultTx } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import type { PqbtcKeyRef, PqbtcProvenCoin } from '#core/pq/bitcoin/vaultRecords.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { type LedgerStore, pqbtcLedger } from '#keyring/pq/bitcoin/pqbtcLedger.ts'
import { PqbtcVault } from '#keyring/pq/bitcoin/PqbtcVault.ts'

/** Searches that end within a few tries. */
export const TEST_LAYOUTS: PqbtcLayouts = {
  fast: PQSB_LAYOUTS.test110,
  slow: PQSB_LAYOUTS.test88,
  fast2: PQSB_LAYOUTS.testTg113,
  slow2: PQSB_LAYOUTS.test79,
}

const locks = new Map<string, unknown>()

/** Two over one store are two tabs. */
export function regtestVault(store: LedgerStore = memoryStore()): PqbtcVault {
  return new PqbtcVault({
    seed: new Uint8Array(64).fill(7),
    account: 0,
    ledger: pqbtcLedger(store),
    layouts: TEST_LAYOUTS,
    keep: (name, make) => {
      const lock = (locks.get(name) as ReturnType<typeof make> | undefined) ?? make()
      locks.set(name, lock)
      return lock
    },
    now: () => 1_800_000_000,
  })
}

export const keyRef = (index: number, level: PqbtcKeyRef['level'] = 'fast2'): PqbtcKeyRef => ({
  network: 'regtest',
  level,
  index,
})

/** A coin that somebody paid to the script. `salt` tells payments apart. */
export function coinFor(scriptPubKey: string, value: number, salt = 1): PqbtcProvenCoin {
  const payment: VaultTx = {
    version: 2,
    inputs: [{ txid: 'cd'.repeat(32), vout: salt, sequence: 0, scriptSig: new Uint8Array(), witness: [] }],
    outputs: [{ script: hexToBytes(scriptPubKey), value: BigInt(value) }],
    lockTime: 0,
  }
  const previousTxHex = bytesToHex(serializeTx(payment))
  return { txid: txidOf(payment), vout: 0, value: String(value), previousTxHex }
}

/** What the page's search does. */
export async function findLocktime(vault: PqbtcVault, ref: PqbtcKeyRef, nonce = 1): Promise<number> {
  const job = await vault.job(ref, nonce)
  for (let from = SEARCH_LOCKTIME_BASE; ; from += 32) {
    const found = await vault.check(ref, nonce, grindFilterCpu(job, from, 32))
    if (found !== null) return found
  }
}
