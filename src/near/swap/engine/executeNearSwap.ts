import { NoFeeCoin } from '#app/i18n/FeeShort.ts'
import { getNearBalance } from '#chains/near/nearAccountReads.ts'
import { getNearFtBalance } from '#chains/near/nearTokenReads.ts'
import type { NearTxResult } from '#chains/near/nearTxStatus.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { nearT } from '#chains/near/texts.ts'
import { FEE_BPS } from '#core/chains/fees.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { type OnProgress, report, type Settled, unsent, withFate } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { type JobOutcome, JobPausedError, type JobStep, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'
import { nearFigure } from '#near/figures.ts'
import { lookAgain } from '#near/lookAgain.ts'
import { mapSettled, type NearSigner, sendNearCall } from '#near/sendNearCall.ts'
import { swapOutcome } from '#near/swap/core/nearSwapRoute.ts'

import { finishSwap, lateSwap } from './finishSwap.ts'
import { freeNearNeeded, swapHold } from './freeNearNeeded.ts'
import { nearSwapFailureText } from './nearSwapFailureText.ts'
import { type NearSwapOrder, type NearSwapOutcome, type SwapRun, wrapAmountOf } from './nearSwapOrder.ts'
import { ensureTokenRegistration } from './registration.ts'
import { stoppedAfterSteps, unsureAfterSteps, unwrapBack } from './stoppedSwap.ts'
import { swapCall } from './swapCall.ts'
import { engineT as t } from './texts.ts'
import { wrapNear } from './wrapNear.ts'

/**
 * Registers, wraps, swaps, unwraps and pays the wallet's fee, once for each order. Never throws. A swap that has
 * happened is "done" whatever fails after it; every other ending but "unsure" means that nothing was swapped.
 */
export function executeNearSwap(signer: NearSigner, order: NearSwapOrder): Promise<NearSwapOutcome> {
  return payOnce(order, async () => {
    const run: SwapRun = { signer, order, isRegistered: false, isWrapped: false, isSwapTried: false }
    let steps: JobStep<NearTxResult>[]
    try {
      await checkOrder(signer, order)
      steps = stepsOf(run)
    } catch (error) {
      return unsent(error)
    }
    return drive(run, signer.onProgress, (onProgress) => runJob(steps, { onProgress }))
  })
}

async function checkOrder({ account, fetch }: NearSigner, order: NearSwapOrder): Promise<void> {
  const { route, fromNative, toNative, fee } = order
  if (!account.nearAddress) throw new UserError(nearT('noAddress'))
  if (fromNative && route.tokenIn !== WRAP_NEAR) throw new Error('Spending NEAR must route from wNEAR.')
  if (toNative && route.tokenOut !== WRAP_NEAR) throw new Error('Receiving NEAR must route to wNEAR.')
  const wrap = wrapAmountOf(order)
  if (wrap > 0n && (route.tokenIn !== WRAP_NEAR || wrap > route.amountIn))
    throw new Error("Only the swap's own wNEAR input can be wrapped first.")

  const [need, balance] = await Promise.all([
    freeNearNeeded(account.nearAddress, order, fetch),
    getNearBalance(account.nearAddress, fetch),
  ])
  if (!balance.available) throw new UserError(t('balanceUnread'))
  if (balance.spendableYocto >= need.total) return
  const paysFeeInNear = fee?.token === 'native' && fee.basisRaw > 0n && !fromNative && !toNative
  const figures = { total: nearFigure(need.total, 3), hold: nearFigure(need.hold, 3), pct: FEE_BPS / 100 }
  const missing = need.total - balance.spendableYocto
  throw new NoFeeCoin(t(paysFeeInNear ? 'needsNearAndFee' : 'needsNear', figures), {
    network: 'near',
    missing,
  })
}

function stepsOf(run: SwapRun): JobStep<NearTxResult>[] {
  const { signer, order } = run
  const call = swapCall(order.route)
  const wrap = wrapAmountOf(order)
  const noting = (flag: 'isRegistered' | 'isWrapped', outcome: NearOutcome) =>
    mapSettled(outcome, (settled) => {
      run[flag] = settled.is === 'done'
      return settled
    })
  const registering: JobStep<NearTxResult> = {
    label: t('step.register'),
    idempotent: true,
    send: async (onProgress) => {
      const doing = t('near.registeringBuying')
      const outcome = await ensureTokenRegistration({ ...signer, onProgress }, order.route.tokenOut, doing)
      return outcome && noting('isRegistered', outcome)
    },
  }
  const wrapping: JobStep<NearTxResult> = {
    label: t('step.wrap'),
    send: async (onProgress) => noting('isWrapped', await wrapNear({ ...signer, onProgress }, wrap)),
  }
  const swapping: JobStep<NearTxResult> = {
    label: t('step.swap'),
    send: async (onProgress) => {
      await prepareSwap(run)
      run.isSwapTried = true
      const announce: OnProgress = (progress) => {
        const { hash, waitUntil } = progress
        if (hash && order.beforeBroadcast) waitUntil?.(order.beforeBroadcast(hash))
        onProgress(progress)
      }
      const swapper = { ...signer, onProgress: announce }
      const outcome = await sendNearCall(swapper, order.route.tokenIn, [call], t('near.swappingRhea'))
      return mapSettled(outcome, (settled) => judgeSwap(run, settled))
    },
  }
  return wrap > 0n ? [registering, wrapping, swapping] : [registering, swapping]
}

/** Waits for the earlier steps' prepaid gas to come back, and reads the balance that the output is measured against. */
async function prepareSwap(run: SwapRun): Promise<void> {
  const { account, fetch, pollMs = 700 } = run.signer
  const { route, toNative, fee } = run.order
  if (run.isRegistered || run.isWrapped) {
    const hold = await swapHold(route, fetch)
    const isFree = async () => (await getNearBalance(account.nearAddress, fetch)).spendableYocto >= hold
    await lookAgain(12, pollMs, async () => (await isFree()) || undefined)
  }
  const readOutput = () => getNearFtBalance(route.tokenOut, account.nearAddress, fetch)
  if (toNative) run.outputBefore = await readOutput()
  else if (fee?.token === route.tokenOut) run.outputBefore = await readOutput().catch(() => undefined)
}

/** An exchange refuses by giving the input back, in a transaction that succeeds. */
function judgeSwap(
  { order: { route }, isWrapped }: SwapRun,
  settled: Settled<NearTxResult>,
): Settled<NearTxResult> {
  if (settled.is === 'done') {
    if (swapOutcome(settled.value, route.amountIn, route.dcl?.taxInPips).is !== 'refunded') return settled
    const error = new UserError(t(isWrapped ? 'slipped' : 'slippedReturned'))
    return { is: 'reverted', hash: settled.hash, error: withFate(error, 'reverted') }
  }
  if (settled.is === 'unsent' && !isWrapped) return settled
  const error = new UserError(t('refused', { why: nearSwapFailureText(settled) }), { cause: settled.error })
  return { ...settled, error: withFate(error, settled.is) }
}

async function drive(
  run: SwapRun,
  onProgress: OnProgress | undefined,
  job: (onProgress: OnProgress) => Promise<JobOutcome<NearTxResult>>,
): Promise<NearSwapOutcome> {
  // Without `landed`: a screen would call a swap that was undone again "partly done".
  const tell: OnProgress = ({ landed: _, ...progress }) => report(onProgress, progress)
  const outcome = await job(tell)
  const signer = { ...run.signer, onProgress: tell }
  if (outcome.is === 'done') return finishSwap({ ...run, signer }, swapOf(outcome))
  if (outcome.is === 'partial' && run.isWrapped && run.isSwapTried)
    return unwrapBack({ ...run, signer }, resumable(run, outcome))
  return withoutSigning(run, outcome)
}

/** Also for what a later lookup finds: the person may have stopped watching by then. */
function withoutSigning(run: SwapRun, outcome: JobOutcome<NearTxResult>): NearSwapOutcome {
  switch (outcome.is) {
    case 'unsent':
    case 'reverted':
      return outcome
    case 'done':
      return lateSwap(run, swapOf(outcome))
    case 'partial':
      return stoppedAfterSteps(run, resumable(run, outcome), outcome.error instanceof JobPausedError)
    case 'unsure':
      return {
        ...outcome,
        error: unsureAfterSteps(run, outcome),
        checkStatus: () => outcome.checkStatus().then((later) => later && withoutSigning(run, later)),
      }
  }
}

function resumable(run: SwapRun, partial: Extract<JobOutcome<NearTxResult>, { is: 'partial' }>) {
  let resumed: Promise<NearSwapOutcome> | undefined
  return {
    ...partial,
    resume: (onProgress?: OnProgress) => (resumed ??= drive(run, onProgress, partial.resume)),
  }
}

const swapOf = ({ hash = '', steps }: Extract<JobOutcome<NearTxResult>, { is: 'done' }>) => ({
  hash,
  value: steps.at(-1)?.value,
})
