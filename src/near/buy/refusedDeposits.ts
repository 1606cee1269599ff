import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { chainById } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'

import { buyFlowT as t } from './flowTexts.ts'
import { nearBuys, updateNearBuy } from './nearBuys.ts'

/** Long past any deadline: a deposit that lands later is refunded. */
const MATTERS_MS = 24 * 3_600_000

/**
 * A node that refused a deposit can still publish it, and the retry goes to a new address, so the pipeline doesn't know
 * it for one. Reopens the buy of a refused deposit that is on its chain after all, and throws.
 */
export async function assertNoRefusedDepositLanded(accountId: string): Promise<void> {
  for (const record of await nearBuys(accountId).read()) {
    const { refusedOn = '', depositTx, depositAddress, createdAt } = record
    const chain = chainById(refusedOn)
    if (chain?.kind !== 'evm' || !depositTx || Date.now() - createdAt > MATTERS_MS) continue
    const { status } = await lookupTxStatus(chain, depositTx as `0x${string}`)
    if (status !== 'success' && status !== 'pending') continue
    const reopened = { status: 'deposit', refusedOn: undefined, note: undefined } as const
    await updateNearBuy(accountId, depositAddress, reopened, ['failed'])
    throw new UserError(t('earlierLanded', record), { code: 'earlier-landed' })
  }
}
