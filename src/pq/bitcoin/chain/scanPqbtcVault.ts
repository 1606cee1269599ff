import { PQBTC_LEVEL_ORDER } from '#core/pq/bitcoin/layouts/layouts.ts'
import { MAX_REPORTED_KEYS } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'

import type { EsploraClient } from './createEsploraClient.ts'
import { type PqbtcPublicNetwork, pqbtcDataSource } from './pqbtcNetworks.ts'
import type { PqbtcVaultView } from './PqbtcVaultView.ts'
import { scanVaultKeys } from './scanVaultKeys.ts'

const QUICK_GAP = 4

/** One account's vault on one network. The key ring learns of spends that it didn't make itself, as after a restore. */
export async function scanPqbtcVault(
  handle: PqbtcVaultHandle,
  network: PqbtcPublicNetwork,
  source: EsploraClient = pqbtcDataSource(network),
  quick = false,
): Promise<PqbtcVaultView> {
  const view = await scanVaultKeys({
    network,
    source,
    status: (level, from, count) => handle.status(network, level, from, count),
    highWater: (level) => handle.highWater(network, level),
    ...(quick && { gapLimit: QUICK_GAP }),
  })
  for (const level of PQBTC_LEVEL_ORDER) {
    const spends = view.toReconcile.filter((one) => one.level === level)
    for (let at = 0; at < spends.length; at += MAX_REPORTED_KEYS) {
      const report = await Promise.all(
        spends
          .slice(at, at + MAX_REPORTED_KEYS)
          .map(async ({ index, spendTxid }) => ({ index, spendTx: await source.txHex(spendTxid) })),
      )
      const { conflicts } = await handle.reconcile(network, level, report)
      for (const key of view.keys)
        if (key.level === level && conflicts.includes(key.index)) key.conflict = true
    }
    // After a restore the key ring knows of no deposit, and the next quick scan would end before it.
    const last = view.keys.findLast((key) => key.level === level && key.hasHistory)
    if (last && last.index > (await handle.highWater(network, level)))
      await handle.reconcile(network, level, [{ index: last.index }])
  }
  return view
}
