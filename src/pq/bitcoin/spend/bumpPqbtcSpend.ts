/*
 * Speeds up a signed vault spend with a child transaction that pays for both. planPqbtcBump
 * gathers the signed parent, the fee address and the coins, and signs nothing. bumpPqbtcSpend
 * takes that plan, makes sure that a node has the parent, lets the handle sign the child and
 * offers it through sendSigned.
 */
import { sendSigned } from '#chains/sending/sendSigned.ts'
import type { PqbtcKeyRef, PqbtcSignedSpend } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { BtcUtxo, EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'

import { broadcastIgnoringKnown } from './broadcastIgnoringKnown.ts'
import { findSpend } from './findSpend.ts'
import { PqbtcNeedsFeeCoins } from './PqbtcNeedsFeeCoins.ts'
import { selectFeeCoins } from './selectFeeCoins.ts'

export interface PqbtcBumpPlan {
  readonly key: PqbtcKeyRef
  readonly parent: PqbtcSignedSpend
  readonly coins: readonly BtcUtxo[]
  /**
   * Satoshis. It belongs to exactly these coins, since each further coin makes the child larger.
   */
  readonly fee: bigint
  /** The account's ordinary address pays, and gets its change back. */
  readonly from: string
  readonly toAddress: string
}

export async function planPqbtcBump(
  handle: Pick<PqbtcVaultHandle, 'resend' | 'feeAddress'>,
  source: Pick<EsploraClient, 'utxos'>,
  { network, level, index }: PqbtcKeyRef,
  feeRate: number,
): Promise<PqbtcBumpPlan> {
  // Copied field by field, so that other properties of a wider object don't travel on into the
  // plan.
  const key = { network, level, index }
  const parent = await handle.resend(key)
  if (!parent) throw new UserError('This vault key has not signed a spend, so there is nothing to speed up.')
  const feeAddress = await handle.feeAddress(network)
  const picked = selectFeeCoins(await source.utxos(feeAddress), parent, feeRate)
  // Only confirmed coins count, so this comes up also while a sufficient deposit is still
  // unconfirmed.
  if (!picked) throw new PqbtcNeedsFeeCoins(feeAddress)
  return { key, parent, ...picked, from: feeAddress, toAddress: feeAddress }
}

/** Signs and broadcasts a transaction that spends the anchor of the signed one, and ordinary coins that pay for both. */
export function bumpPqbtcSpend(
  handle: Pick<PqbtcVaultHandle, 'bump'>,
  source: EsploraClient,
  plan: PqbtcBumpPlan,
  onProgress?: OnProgress,
): Promise<Outcome> {
  const { key, parent, fee } = plan
  return sendSigned({
    plan,
    chain: `pqbtc ${key.network}`,
    onProgress,
    timeoutMs: 15_000,
    sign: async (onSigning) => {
      // A node takes no child without its parent.
      await broadcastIgnoringKnown(source, parent)
      // One failed fetch rejects here, before onSigning is called and the child is signed.
      const coins = await Promise.all(
        plan.coins.map(async ({ txid, vout, value }) => ({
          txid,
          vout,
          value: String(value),
          previousTxHex: await source.txHex(txid),
        })),
      )
      onSigning()
      const { hex, txid } = await handle.bump({ ...key, coins, fee: String(fee) })
      return {
        hash: txid,
        slowBlocks: true,
        // Each call offers the same signed bytes, so a repetition can't pay twice.
        submit: () => broadcastIgnoringKnown(source, { hex, txid }),
        lookUp: () => findSpend(source, txid),
      }
    },
  })
}
