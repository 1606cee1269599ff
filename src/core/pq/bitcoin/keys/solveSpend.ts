/*
 * Looks for a choice of entries and signs that lets one given transaction be spent. It first
 * collects the candidates of each position and gives up at the first position without one, then
 * tries combinations depth first until `accept` agrees to one. Null means that this transaction
 * has no acceptable solution, so a caller has to vary it and ask again.
 */
import { countArrangements } from '#core/pq/bitcoin/arrangements/countArrangements.ts'
import type { VaultTx } from '#core/pq/bitcoin/transaction/VaultTx.ts'

import { type Candidate, candidateEntries, gateKeys, sectionHashes, type Sign } from './puzzle.ts'
import type { VaultLock } from './VaultLock.ts'
import type { VaultSecret } from './VaultSecret.ts'

/** Per position. */
export interface SpendSolution {
  entries: number[]
  signs: Sign[]
  arrangements: number
}

/** Deals entries to all positions so that the transaction can be signed, and leaves a forger no more than the set allows. */
export function solveSpend(
  secret: VaultSecret,
  lock: VaultLock,
  tx: VaultTx,
  inputIndex: number,
  value: bigint,
): SpendSolution | null {
  const { layout } = secret.path
  const { lengths, maxArrangements } = layout
  const hashes = sectionHashes(tx, inputIndex, lock.witnessScript, value)
  const z = (section: number) => (hashes[section] as () => bigint)()

  // The shortest signature is the rarest, so most transactions are done with after one look.
  const candidates: Candidate[][] = []
  // Lengths [60, 58, 59] are visited as positions 1, 2, 0, yet `candidates` is still filled by
  // position.
  const rarestFirst = [...lengths.entries()].toSorted(([, one], [, other]) => one - other)
  for (const [position, length] of rarestFirst) {
    const found = candidateEntries(secret, z(position + 1), z(position), length)
    if (found.length === 0) return null
    candidates[position] = found
  }

  const accept = (choice: readonly Candidate[]): SpendSolution | null => {
    const entries = choice.map(({ entry }) => entry)
    const arrangements = countArrangements(layout, entries)
    if (arrangements === null || arrangements > maxArrangements) return null
    // The keys are made here merely to see that none is missing; buildVaultWitness makes them
    // again.
    const hasKeys = choice.every(({ entry, sign }, position) =>
      gateKeys(z(position + 1), z(position), secret.scalars[entry] as bigint, sign),
    )
    return hasKeys ? { entries, signs: choice.map(({ sign }) => sign), arrangements } : null
  }
  const choose = (choice: readonly Candidate[]): SpendSolution | null => {
    if (choice.length === lengths.length) return accept(choice)
    for (const candidate of candidates[choice.length] as Candidate[]) {
      // An entry leaves the pool once taken, so it can't serve two positions: from [[4], [4, 9]]
      // the choice is 4, then 9.
      if (choice.some(({ entry }) => entry === candidate.entry)) continue
      const solution = choose([...choice, candidate])
      if (solution) return solution
    }
    return null
  }
  return choose([])
}
