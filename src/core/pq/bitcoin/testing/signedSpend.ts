/*
 * Builds a complete signed spend of a made-up vault output from a fixed seed, so equal arguments
 * start from the same key. The template becomes a search job, the filter proposes locktimes, and
 * the first that `solveSpend` accepts gets its witness.
 */
import { buildVaultLock, type VaultLock } from '#core/pq/bitcoin/keys/VaultLock.ts'
import { buildVaultWitness } from '#core/pq/bitcoin/keys/buildVaultWitness.ts'
import { deriveVaultSecret } from '#core/pq/bitcoin/keys/VaultSecret.ts'
import { solveSpend, type SpendSolution } from '#core/pq/bitcoin/keys/solveSpend.ts'
import { hardestPosition, type PqsbLayout } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { buildGrindJob, buildPrefixTable } from '#core/pq/bitcoin/search/buildGrindJob.ts'
import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import { SEARCH_LOCKTIME_BASE } from '#core/pq/bitcoin/search/searchSpace.ts'
import { ANCHOR_SCRIPT, spendTemplate } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import type { VaultTx, VaultTxInput } from '#core/pq/bitcoin/transaction/VaultTx.ts'

export const SPENT_VALUE = 100_000n

export function signedSpend(
  layout: PqsbLayout,
  seed = new Uint8Array(64).fill(7),
): { tx: VaultTx; lock: VaultLock; solution: SpendSolution } {
  const path = { network: 'regtest', layout, account: 0, index: 0 } as const
  const secret = deriveVaultSecret(seed, path)
  const lock = buildVaultLock(secret)
  // 90,000 and 240 of the 100,000 satoshis go to outputs, which leaves a fee of 9,760.
  const template = spendTemplate({ txid: 'ab'.repeat(32), vout: 1, value: SPENT_VALUE }, [
    { script: Uint8Array.of(0, 20, ...new Uint8Array(20)), value: 90_000n },
    { script: ANCHOR_SCRIPT, value: 240n },
  ])
  const position = hardestPosition(layout)
  const table = buildPrefixTable(secret)
  const job = buildGrindJob(template, 0, lock.witnessScript, SPENT_VALUE, position, table)
  const chunk = 4096
  // Goes on chunk by chunk until a locktime works; there is no result for failure.
  for (let from = SEARCH_LOCKTIME_BASE; ; from += chunk) {
    for (const lockTime of grindFilterCpu(job, from, chunk)) {
      const tx = { ...template, lockTime }
      const solution = solveSpend(secret, lock, tx, 0, SPENT_VALUE)
      // Passing the filter is not enough: a candidate without a solution is skipped.
      if (!solution) continue
      const { entries, signs } = solution
      const witness = buildVaultWitness(secret, lock, tx, 0, SPENT_VALUE, entries, signs)
      // The witness goes into copies, so the template's input keeps its empty one.
      return { tx: { ...tx, inputs: [{ ...(tx.inputs[0] as VaultTxInput), witness }] }, lock, solution }
    }
  }
}
