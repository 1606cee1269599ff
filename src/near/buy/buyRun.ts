import { UserError } from '#lib/UserError.ts'
import type { NearSigner } from '#near/sendNearCall.ts'

import { type NearBuyRecord, OPEN_STATUSES } from './core/nearBuyRecord.ts'
import { updateNearBuy } from './nearBuys.ts'
import type { StartedBuy } from './startIntentsBuy.ts'

export interface FinishOptions extends NearSigner {
  /** Stops before the swap; the buy stays open. */
  readonly signal?: AbortSignal | undefined
  readonly checkDeposit?: StartedBuy['checkDeposit'] | undefined
}

export interface BuyRun extends FinishOptions {
  readonly record: NearBuyRecord
}

/** The code of an error after which there is nothing to resume. */
export const BUY_CLOSED = 'near-buy-closed'

export const closedError = (sentence: string): UserError => new UserError(sentence, { code: BUY_CLOSED })

/** Ends an open buy without a swap, and gives the error to throw. */
export async function closeBuy(
  { account, record }: BuyRun,
  note: string,
  sentence: string,
  status: 'failed' | 'refunded' = 'failed',
): Promise<UserError> {
  await updateNearBuy(
    account.nearAddress,
    record.depositAddress,
    { status, ...(note && { note }) },
    OPEN_STATUSES,
  )
  return closedError(sentence)
}
