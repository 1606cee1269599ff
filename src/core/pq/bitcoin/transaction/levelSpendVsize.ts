import { PQBTC_LEVEL_LAYOUTS } from '#core/pq/bitcoin/layouts/layouts.ts'
import type { PqsbLayout } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { buildVaultScript } from '#core/pq/bitcoin/script/buildVaultScript.ts'
import type { PqbtcLevel } from '#core/pq/bitcoin/vaultRecords.ts'

import { ANCHOR_SCRIPT, estimateSpendVsize } from './spendTemplate.ts'

const P2WSH = Uint8Array.of(0, 32, ...new Uint8Array(32))

/** What the key ring will find for the same spend. Change goes to a vault key. */
export function levelSpendVsize(level: PqbtcLevel, destination: Uint8Array, hasChange: boolean): number {
  const layout = PQBTC_LEVEL_LAYOUTS[level]
  const outputs = [destination, ...(hasChange ? [P2WSH] : []), ANCHOR_SCRIPT]
  return estimateSpendVsize(layout, outputs, scriptLengthOf(layout))
}

const lengths = new Map<string, number>()

/** All keys of a set have scripts of one length. */
function scriptLengthOf(layout: PqsbLayout): number {
  const known = lengths.get(layout.id)
  if (known !== undefined) return known
  const commitments = Array.from({ length: layout.commitments }, () => new Uint8Array(20))
  const { length } = buildVaultScript(commitments, Uint8Array.of(2, ...new Uint8Array(32)), layout)
  lengths.set(layout.id, length)
  return length
}
