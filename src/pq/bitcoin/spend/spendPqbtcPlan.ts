import { sendSigned } from '#chains/sending/sendSigned.ts'
import type { PqbtcPlan, PqbtcSignedSpend } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import type { EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'
import type { FoundSpend } from '#pq/bitcoin/search/searchProgress.ts'

import { broadcastIgnoringKnown } from './broadcastIgnoringKnown.ts'
import { findSpend } from './findSpend.ts'
import { confirmVaultOutput } from './confirmVaultOutput.ts'

/** A plan with the two sides of its payment. */
export interface VaultSpend {
  readonly plan: PqbtcPlan
  /** The address of the key that it spends. */
  readonly from: string
  readonly toAddress: string
}

/** Signs what the search has solved, and broadcasts it. On its way once a node has it. */
export function spendPqbtcPlan(
  handle: Pick<PqbtcVaultHandle, 'sign' | 'status' | 'resend'>,
  source: EsploraClient,
  spend: VaultSpend,
  found: FoundSpend,
  onProgress?: OnProgress,
): Promise<Outcome> {
  return sendSigned({
    plan: spend,
    chain: `pqbtc ${spend.plan.network}`,
    onProgress,
    timeoutMs: 15_000,
    sign: async (onSigning) => {
      const signed = await signedBefore(handle, spend.plan)
      if (!signed) await confirmVaultOutput(source, spend.from, spend.plan)
      onSigning()
      const { hex, txid } = signed ?? (await sign(handle, spend.plan, found))
      return {
        hash: txid,
        slowBlocks: true,
        submit: () => broadcastIgnoringKnown(source, { hex, txid }),
        lookUp: () => findSpend(source, txid),
        isBinding: true,
      }
    },
  })
}

async function sign(
  handle: Pick<PqbtcVaultHandle, 'sign' | 'status' | 'resend'>,
  plan: PqbtcPlan,
  { nonce, locktime }: FoundSpend,
): Promise<PqbtcSignedSpend> {
  const { network, level, index, planId } = plan
  try {
    return await handle.sign({ network, level, index, planId }, nonce, locktime)
  } catch (error) {
    // Another tab may have found another solution, or the key's use is on record though its answer was lost.
    const signed = await signedBefore(handle, plan).catch(() => null)
    if (!signed) throw error
    return signed
  }
}

/** The key can only ever repeat what it signed. That is this payment if it was signed for this plan. */
async function signedBefore(
  handle: Pick<PqbtcVaultHandle, 'status' | 'resend'>,
  { network, level, index, planId }: PqbtcPlan,
): Promise<PqbtcSignedSpend | null> {
  const [key] = await handle.status(network, level, index, 1)
  if (!key?.use || key.plan?.planId !== planId) return null
  return handle.resend({ network, level, index })
}
