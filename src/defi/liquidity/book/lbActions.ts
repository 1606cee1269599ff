/*
 * Builds the steps that put liquidity into a pool or take it out, and hands them to runSteps with
 * a shared way of wording reverts. Adding reads the pool's state, checks price and balances,
 * remembers the bins, then lists approvals ahead of the deposit. Removing has two nodes agree on
 * the position and plans the burn, then lists the router's approval ahead of the removal. Checks
 * throw a UserError while the list is being built, before it is returned.
 */
import { encodeFunctionData, isAddressEqual, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { tooMuch } from '#chains/tooMuch.ts'
import { LB_ROUTER, WMON_ADDRESS } from '#config/deployment/liquidity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { type Refusals, runSteps } from '#defi/lending/markets/sendLendTx.ts'
import { assertMarketPrice } from '#defi/liquidity/marketPrice.ts'
import {
  freshDeadline,
  type LiquidityOutcome,
  type LiquidityStep,
  paidByPool,
  paidIntoPool,
  type Provider,
} from '#defi/liquidity/liquiditySteps.ts'
import { twoNodes } from '#defi/liquidity/twoNodes.ts'
import { UserError } from '#lib/UserError.ts'

import { idSlippageBins, LB_SLIPPAGE_BPS, planRemoval } from './core/binMath.ts'
import { LB_ERRORS, LB_PAIR_ABI } from './core/lbAbi.ts'
import { addLiquidityCall, type LbSide, removeLiquidityCall } from './core/routerCalls.ts'
import { describeLbRevert } from './describeLbRevert.ts'
import { rememberBins } from './heldBins.ts'
import { type LbPool, type LbPosition, lbPosition, pricedPool } from './lbReads.ts'
import { paidSide, readPoolState, receivedSide } from './poolState.ts'
import { lbStepT as t } from './stepTexts.ts'

interface AddLiquidityRequest {
  readonly pool: LbPool
  readonly amountX: bigint
  readonly amountY: bigint
  /**
   * Bins on each side of the active one: 5 with both tokens covers 11 bins.
   */
  readonly width: number
  readonly payNative: boolean
  /** Although the pool is off the market. */
  readonly acceptsPrice?: boolean
}

interface RemoveLiquidityRequest {
  readonly pool: LbPool
  /** The portion of the position. */
  readonly bps: number
  readonly receiveNative: boolean
}

const REFUSALS: Refusals = {
  errorAbi: LB_ERRORS,
  wouldRevert: (...revert) => joinSentences(t('simulationReverted'), describeLbRevert(...revert)),
}

/** Spreads the amounts evenly over the bins around the one that is active now. */
export function addLbLiquidity(
  provider: Provider,
  { pool, payNative, acceptsPrice, ...deposit }: AddLiquidityRequest,
): Promise<LiquidityOutcome> {
  return runSteps(provider, REFUSALS, async (owner) => {
    if (deposit.amountX <= 0n && deposit.amountY <= 0n) throw new UserError(t('noAmount'))
    const state = await readPoolState(provider.chain, pool, owner)
    // Priced at the active id just read, not at one the pool object may have carried since it was
    // loaded.
    await assertMarketPrice(pricedPool(pool, state.activeId), acceptsPrice)
    const funding = (side: LbSide, amount: bigint): LiquidityStep[] => {
      // A balance that is missing from the state counts as zero.
      const { isNative, token, symbol, held = { raw: 0n } } = paidSide(pool, side, state, payNative)
      const refusal = tooMuch(held, amount, t('notEnough', { symbol }))
      if (refusal) throw new UserError(refusal)
      if (isNative && !isAddressEqual(token, WMON_ADDRESS)) throw new UserError(t('onlyWmon'))
      // The coin travels as the transaction's value, so it needs no allowance, and neither does an
      // amount of zero.
      if (isNative || amount === 0n) return []
      return [{ label: t('approvingToken', { symbol }), approve: { token, spender: LB_ROUTER, amount } }]
    }
    // What this side is expected to pay, with the zero address standing for the coin.
    const part = (side: LbSide, amount: bigint) => {
      const { isNative, token, symbol, decimals } = paidSide(pool, side, state, payNative)
      return { currency: isNative ? zeroAddress : token, symbol, decimals, amount }
    }
    const { activeId } = state
    // Done before anything is sent, so that the bins can be found again even if the flow is cut
    // short afterwards. The two ends are enough, as a range is stored: active id 100 and width 5
    // give 95 to 105.
    await rememberBins(owner, pool.address, [activeId - deposit.width, activeId + deposit.width])
    // Uses the same active id as the price check, and the router's bin slippage is counted from
    // it.
    const order = { ...deposit, activeId, owner, deadline: await freshDeadline(provider.chain) }
    // The funding calls run while this list is built, so a shortfall in Y is refused before X's
    // approval is handed over.
    return [
      ...funding('x', deposit.amountX),
      ...funding('y', deposit.amountY),
      {
        label: t('addingLiquidity'),
        call: addLiquidityCall(pool, order, payNative ? state.nativeSide : undefined),
        ...paidIntoPool(pool.address, [part('x', deposit.amountX), part('y', deposit.amountY)]),
      },
    ]
  })
}

export function removeLbLiquidity(
  provider: Provider,
  { pool, bps, receiveNative }: RemoveLiquidityRequest,
): Promise<LiquidityOutcome> {
  return runSteps(provider, REFUSALS, async (owner) => {
    if (!Number.isInteger(bps) || bps < 1 || bps > 10_000) throw new UserError(t('chooseHowMuch'))
    const read = (chain: ChainDescriptor) => lbPosition(chain, pool, owner)
    // Any failure here becomes one message for the user, with the original kept as its cause.
    const position = await twoNodes(provider.chain, read, holdAlike).catch((cause: unknown) => {
      throw new UserError(t('binsUnreadable'), { cause })
    })
    if (!position) throw new UserError(t('noLiquidity'))
    // Takes the active id and step from the position just read, so they match the bins. The plan
    // stays fixed from here on, through the approval too.
    const plan = planRemoval(position.bins, bps, position.pool)
    // For example, a quarter of 3 shares is none.
    if (!plan) throw new UserError(t('roundsToZero'))
    // Gives back no transaction when the router is approved already. The approval covers the
    // owner's shares in every bin of this pair, so a later removal from it can skip this.
    const approveRouter = async () => {
      const isApproved = await readContract(evmClient(provider.chain), {
        abi: LB_PAIR_ABI,
        address: pool.address,
        functionName: 'isApprovedForAll',
        args: [owner, LB_ROUTER],
      })
      const data = encodeFunctionData({
        abi: LB_PAIR_ABI,
        functionName: 'approveForAll',
        args: [LB_ROUTER, true],
      })
      return isApproved ? undefined : { to: pool.address, data }
    }
    return [
      { label: t('lfj.approvingRouter'), call: approveRouter, idempotent: true },
      {
        label: t('removingLiquidity'),
        // The deadline is taken when this is called, not when the steps are listed, so time spent
        // on the approval doesn't use it up.
        call: async () => {
          const deadline = await freshDeadline(provider.chain)
          return removeLiquidityCall(pool, plan, { owner, deadline, receiveNative })
        },
        ...paidByPool(pool.address, [
          receivedSide(pool, 'x', receiveNative),
          receivedSide(pool, 'y', receiveNative),
        ]),
      },
    ]
  })
}

/**
 * Nodes may be some trades apart, which move the price and change what the bins around it hold. So they have to agree on the
 * owner's shares, and on what the others hold.
 */
function holdAlike(one: LbPosition, other: LbPosition): boolean {
  const { activeId, binStep } = one.pool
  // The full 10,000 basis points leave the share counts unrounded. Both sets of bins are measured
  // from the first node's active id, so the same bins count as near the price and stay out of the
  // two minimums. Without any shares both plans are undefined, which compares as equal.
  const [a, b] = [one, other].map(({ bins }) => planRemoval(bins, 10_000, one.pool))
  // Within a tenth of the larger: 1,000 and 900 pass, 1,000 and 899 don't. Two zeros pass, but
  // zero against anything else fails.
  const isNear = (x = 0n, y = 0n) => (x > y ? x - y : y - x) * 10n <= (x > y ? x : y)
  return (
    Math.abs(activeId - other.pool.activeId) <= idSlippageBins(LB_SLIPPAGE_BPS / 10_000, binStep) &&
    String(a?.ids) === String(b?.ids) &&
    String(a?.amounts) === String(b?.amounts) &&
    isNear(a?.amountXMin, b?.amountXMin) &&
    isNear(a?.amountYMin, b?.amountYMin)
  )
}
