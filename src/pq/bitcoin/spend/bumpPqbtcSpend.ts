import type { PqbtcKeyRef } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import { UserError } from '#lib/UserError.ts'
import type { EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'

import { broadcastIgnoringKnown } from './broadcastIgnoringKnown.ts'
import { PqbtcNeedsFeeCoins } from './PqbtcNeedsFeeCoins.ts'
import { selectFeeCoins } from './selectFeeCoins.ts'

/** Pays more for a signed spend, with a transaction that spends its anchor and ordinary coins of the account. */
export async function bumpPqbtcSpend(
  handle: Pick<PqbtcVaultHandle, 'resend' | 'feeAddress' | 'bump'>,
  source: EsploraClient,
  { network, level, index }: PqbtcKeyRef,
  feeRate: number,
): Promise<{ txid: string; fee: string; feeAddress: string }> {
  const key = { network, level, index }
  const parent = await handle.resend(key)
  if (!parent) throw new UserError('This vault key has not signed a spend, so there is nothing to speed up.')
  const feeAddress = await handle.feeAddress(network)
  const picked = selectFeeCoins(await source.utxos(feeAddress), parent, feeRate)
  if (!picked) throw new PqbtcNeedsFeeCoins(feeAddress)

  // A node takes no child without its parent.
  await broadcastIgnoringKnown(source, parent)
  const coins = await Promise.all(
    picked.coins.map(async ({ txid, vout, value }) => ({
      txid,
      vout,
      value: String(value),
      previousTxHex: await source.txHex(txid),
    })),
  )
  const bump = await handle.bump({ ...key, coins, fee: String(picked.fee) })
  await broadcastIgnoringKnown(source, bump)
  return { txid: bump.txid, fee: bump.fee, feeAddress }
}
