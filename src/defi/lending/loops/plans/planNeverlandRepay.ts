/*
 * Builds the calls by which an owner pays down a Neverland loop's debt out of the wallet. The
 * Curve quote for the whole collateral, less slippage, goes through `shortageOf`, and the amount
 * that gives sizes the wrap, the approval and the repayment alike. `planNeverlandRepay` reads and
 * assembles, while `wrapMissing` settles how much MON must first become WMON.
 */
import { type Address, encodeFunctionData, parseAbi } from 'viem'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import { approveCall, type LoopCall, loopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { curveCoinOf } from '#defi/lending/loops/core/oneClick.ts'
import { afterSlippage } from '#defi/lending/loops/core/plan/sizing.ts'
import { curveQuote } from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import type { HeldMon } from '#defi/lending/loops/markets/tokenReads.ts'
import type { NeverlandLoop } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { AAVE_POOL_ABI } from '#defi/lending/markets/aave/aaveAbi.ts'
import { balanceOf } from '#defi/lending/markets/lendReads.ts'
import { UserError } from '#lib/UserError.ts'

import { assertMon } from './assertMon.ts'
import { shortageOf } from './planNeverlandClose.ts'

const { WMON, NEVERLAND_POOL } = LOOP_CONTRACTS
const VARIABLE_RATE = 2n

export interface NeverlandRepayPlan {
  readonly calls: readonly LoopCall[]
  /** The call that moves the money. */
  readonly main: LoopCall
  readonly repaid: bigint
  /**
   * Milliseconds, taken once the quote and the balance are both back.
   */
  readonly quotedAt: number
}

/** Repays from the wallet what selling a loop's collateral doesn't bring, so that the loop can be closed. */
export async function planNeverlandRepay(
  client: EvmClient,
  {
    owner,
    market,
    position,
    gasReserveMon,
  }: { owner: Address; market: LoopMarket; position: NeverlandLoop; gasReserveMon: number },
): Promise<NeverlandRepayPlan> {
  const [sale, wrapped] = await Promise.all([
    curveQuote(client, curveCoinOf(market), 0, position.collateral),
    balanceOf(client, WMON, owner),
  ])
  // Measured against the sale after slippage and not the bare quote, so a sale that does worse
  // within that margin is already counted in.
  const repaid = shortageOf(position, afterSlippage(sale))
  if (repaid === 0n) throw new UserError(t('err.saleCovers'))
  const main = loopCall(
    NEVERLAND_POOL,
    encodeFunctionData({
      abi: AAVE_POOL_ABI,
      functionName: 'repay',
      args: [WMON, repaid, VARIABLE_RATE, owner],
    }),
  )
  // The order matters: the pool pulls WMON through the allowance, so the wrap has to fill the
  // balance and the approval has to stand before `main` runs. The approval is for exactly
  // `repaid`.
  return {
    calls: [
      ...wrapMissing(repaid, wrapped, position.mon, gasReserveMon),
      approveCall(WMON, NEVERLAND_POOL, repaid),
      main,
    ],
    main,
    repaid,
    quotedAt: Date.now(),
  }
}

/** Wraps as much MON as the repayment needs beyond the WMON in the wallet. */
export function wrapMissing(
  repaid: bigint,
  wrapped: bigint,
  mon: HeldMon,
  gasReserveMon: number,
): LoopCall[] {
  // With 5 to repay and 3 wrapped, 2 are missing. With 8 wrapped it is 0n, where a bare
  // subtraction would give a negative amount.
  const missing = repaid > wrapped ? repaid - wrapped : 0n
  // Runs even when nothing is missing, since the calls still cost gas.
  assertMon(mon, missing, gasReserveMon)
  const wrap = encodeFunctionData({ abi: parseAbi(['function deposit() payable']) })
  // `deposit` has no arguments: the amount to wrap travels as the call's value.
  return when(missing > 0n, loopCall(WMON, wrap, missing))
}
