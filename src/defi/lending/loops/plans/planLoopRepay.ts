/*
 * Plans a repayment from the wallet for a loop whose collateral would not sell for enough to close
 * it. It quotes the sale of all collateral, takes the shortfall after slippage, and repays just
 * that, or the whole debt when the shortfall reaches it. The calls run in order: wrap MON where
 * the debt is WMON, approve, repay, and clear what a full repayment leaves of the approval.
 * Amounts in the plan are upper bounds, because a full repayment is settled by the market at what
 * is owed then.
 */
import { type Address, encodeFunctionData, maxUint256 as ALL } from 'viem'

import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import { approveCall, type LoopCall, loopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { formatUnitsFixed } from '#defi/lending/loops/core/figureTexts.ts'
import { PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import type { LoopMarketRef } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { afterSlippage } from '#defi/lending/loops/core/plan/sizing.ts'
import { MORPHO_ABI } from '#defi/lending/loops/markets/loopAbis.ts'
import type { LoopPosition } from '#defi/lending/loops/markets/readLoopPosition.ts'
import { readMon } from '#defi/lending/loops/markets/tokenReads.ts'
import type { LoopContext } from '#defi/lending/loops/quotes/quoteSwapLeg.ts'
import { nowOf } from '#defi/lending/loops/quotes/swapLeg.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { EULER_VAULT_ABI } from '#defi/lending/markets/euler/eulerAbi.ts'
import { isUserError, UserError } from '#lib/UserError.ts'

import { readExit, shortageOf } from './planLoopClose.ts'
import { wrapMissing } from './planNeverlandRepay.ts'

/**
 * The calls must be sent in their order, as the repayment spends the approval made before it.
 */
export interface LoopRepayPlan {
  readonly calls: readonly LoopCall[]
  /** The call that moves the money. */
  readonly main: LoopCall
  /** At most. */
  readonly repaid: bigint
  readonly debtDecimals: number
  readonly quotedAt: number
}

/**
 * Repays from the wallet what selling a Morpho or Euler loop's collateral doesn't bring, or everything where nobody buys it.
 * Then the loop can be closed.
 */
export async function planLoopRepay(
  context: LoopContext,
  { owner, ref, gasReserveMon }: { owner: Address; ref: LoopMarketRef; gasReserveMon: number },
): Promise<LoopRepayPlan> {
  const { position, cover, quote } = await readExit(context, { owner, ref })
  const { collateral, walletDebt, debtDecimals } = position
  // Without collateral there is nothing to quote. That case and a sale nobody takes both leave no
  // proceeds, so the shortage is worked out from zero.
  const sale = collateral > 0n ? await quote(collateral).catch(nobodyBuys) : undefined
  const short = shortageOf(cover, afterSlippage(sale?.amountOut ?? 0n))
  // Nothing is short, so a repayment would be needless: the loop can be closed by its own sale.
  if (short === 0n) throw new UserError(t('err.saleCovers'))
  // A market refuses more than is owed, except as "everything".
  const isAll = short >= position.debt
  // For a full repayment this is the larger cover, which leaves room for the debt to grow until
  // the call runs. For a partial one it is the exact amount sent.
  const repaid = isAll ? cover : short

  const isWrapped = ref.debtToken === LOOP_CONTRACTS.WMON
  // Skipped for WMON, where the wallet may hold too little of the wrapped token and still have MON
  // to wrap. That case is left to wrapMissing, which also gets the gas reserve.
  if (!isWrapped && walletDebt < repaid) {
    const [need, have] = [formatUnitsFixed(repaid, debtDecimals), formatUnitsFixed(walletDebt, debtDecimals)]
    throw new PlanError('insufficient-balance', `Repaying needs ${need}, and the account holds ${have}.`, {
      need,
      have,
    })
  }
  const mon = await readMon(context.client, owner)
  // The market gets the "everything" marker, while the approval keeps the finite amount in repaid.
  const main = repayCall(owner, ref, position, isAll ? ALL : repaid)
  return {
    calls: [
      ...wrapMissing(isWrapped ? repaid : 0n, walletDebt, mon, gasReserveMon),
      approveCall(ref.debtToken, main.to, repaid),
      main,
      // The debt is a little less than what was approved for it.
      ...when(isAll, approveCall(ref.debtToken, main.to, 0n)),
    ],
    main,
    repaid,
    debtDecimals,
    quotedAt: nowOf(context.io),
  }
}

/**
 * Turns the two errors that mean "no sale to count on" into undefined. Anything else is thrown
 * again, so that an unrelated failure doesn't lead to repaying the full debt.
 */
function nobodyBuys(error: unknown): undefined {
  if (!isUserError(error, 'no-route') && !isUserError(error, 'quote-unavailable')) throw error
}

function repayCall(owner: Address, ref: LoopMarketRef, position: LoopPosition, amount: bigint): LoopCall {
  if (ref.adapter === 'morpho' && position.adapter === 'morpho') {
    // Morpho takes either assets or shares, and the other must be zero. Repaying all the borrow
    // shares clears the debt exactly, whatever interest has been added since the read; an amount
    // in assets could leave a remainder.
    const [assets, shares] = amount === ALL ? [0n, position.borrowShares] : [amount, 0n]
    const args = [ref.params, assets, shares, owner, '0x'] as const
    return loopCall(ref.morpho, encodeFunctionData({ abi: MORPHO_ABI, functionName: 'repay', args }))
  }
  // Ref and position must come from the same adapter. This also narrows both types for the Euler
  // call below.
  if (ref.adapter !== 'euler' || position.adapter !== 'euler')
    throw new Error('The position is of another market')
  // Euler reads the largest uint256 as the whole debt. The debt repaid is that of the loop's
  // account, which is named here because it need not be the owner's main address.
  const args = [amount, position.account] as const
  return loopCall(ref.debtVault, encodeFunctionData({ abi: EULER_VAULT_ABI, functionName: 'repay', args }))
}
