import type { PqbtcLevel } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'

/** The index of the first unused key whose address nothing else waits for: of two payments to one key, one would be lost. */
export function freeVaultIndex(
  { keys, next }: Pick<PqbtcVaultView, 'keys' | 'next'>,
  level: PqbtcLevel,
  held: ReadonlySet<string>,
  from = next[level],
): number {
  const taken = new Set(
    keys.filter((key) => key.level === level && held.has(key.address)).map(({ index }) => index),
  )
  let index = from
  while (taken.has(index)) index++
  return index
}
