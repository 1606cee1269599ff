/*
 * Walks each level from index 0 in batches, pairs the key ring's record of a key with the
 * explorer's transactions for its address, and hands all pairs to `summariseVault`. A level ends
 * after enough unused keys in a row, but not before the highest index handed out. One failed
 * request rejects the whole scan, so no partial view comes back.
 */
import { PQBTC_LEVEL_ORDER } from '#core/pq/bitcoin/layouts/layouts.ts'
import type { PqbtcKeyStatus, PqbtcLevel, PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'

import type { EsploraClient } from './createEsploraClient.ts'
import type { PqbtcVaultView } from './PqbtcVaultView.ts'
import { type ScannedKey, summariseVault } from './summariseVault.ts'

export interface VaultScan {
  network: PqbtcNetwork
  source: Pick<EsploraClient, 'addressTxs'>
  status: (level: PqbtcLevel, from: number, count: number) => Promise<readonly PqbtcKeyStatus[]>
  /** The highest index that was ever handed out. */
  highWater?: (level: PqbtcLevel) => Promise<number>
  /** How many unused keys in a row end a level. */
  gapLimit?: number
  levels?: readonly PqbtcLevel[]
  /** Unix seconds. */
  now?: () => number
}

const BATCH = 8
const FURTHEST_KEY = 100_000

export async function scanVaultKeys({
  network,
  levels = PQBTC_LEVEL_ORDER,
  now = () => Math.floor(Date.now() / 1000),
  ...scan
}: VaultScan): Promise<PqbtcVaultView> {
  // Levels that aren't scanned keep an empty list, since the summary reads all four.
  const found: Record<PqbtcLevel, readonly ScannedKey[]> = { fast: [], slow: [], fast2: [], slow2: [] }
  for (const level of levels) found[level] = await scanLevel(level, scan)
  return summariseVault(network, found, now())
}

async function scanLevel(
  level: PqbtcLevel,
  { source, status, highWater, gapLimit = 20 }: Omit<VaultScan, 'network'>,
): Promise<ScannedKey[]> {
  const mark = (await highWater?.(level)) ?? -1
  const keys: ScannedKey[] = []
  let unused = 0
  for (let from = 0; unused < gapLimit || from <= mark; from += BATCH) {
    // A source that reports history for every address would keep `unused` at 0 and the loop
    // endless.
    if (from > FURTHEST_KEY) throw new Error('vault scan ran away')
    const records = await status(level, from, BATCH)
    const histories = await Promise.all(records.map(({ address }) => source.addressTxs(address)))
    for (const [at, record] of records.entries()) {
      const txs = histories[at] ?? []
      keys.push({ status: record, txs })
      // A planned or signed key counts as used even while the explorer shows nothing for it.
      unused = txs.length > 0 || record.use || record.spent || record.plan ? 0 : unused + 1
      // Ends inside a batch, so the keys read beyond the gap are dropped.
      if (unused >= gapLimit && record.index >= mark) return keys
    }
  }
  return keys
}
