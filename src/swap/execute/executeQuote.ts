// Turns a chosen quote into transactions. Like every pipeline it never throws. The outcome is that of the route's own
// transaction on the paying network: an approval doesn't count as progress, and the service fee never changes it.

import { errorTexts } from '#app/i18n/errorTexts.ts'
import { transactionT } from '#app/i18n/transactionTexts.ts'
import { activeChain } from '#chains/activeChain.ts'
import { mergeQuotes, pickFallbackQuote, quoteMinOut, shouldFallBack } from '#core/chains/routeFallback.ts'
import { type Outcome, type Progress, report, unsent } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { UserError, isUserError } from '#lib/UserError.ts'
import type { RouteQuote } from '#swap/core/route.ts'
import type { RouteRun, SwapMeta } from '#swap/core/routeRun.ts'
import { providerShortName } from '#swap/routing/providerName.ts'
import { holdDeclines, settleAfter } from '#receipts/settleReceipt.ts'

import type { Attempt, RouteOrder } from './attempt.ts'
import { recordRun, whileRunning } from './routeRuns.ts'
import { runEvmRoute } from './runEvmRoute.ts'
import { type RunListeners, RunLog } from './RunLog.ts'
import { runSolanaRoute } from './runSolanaRoute.ts'

export interface ExecuteOptions extends RouteOrder, RunListeners {
  /** Enters the run in the swap history. */
  readonly swapMeta?: SwapMeta | undefined
  /** What the person confirmed, such as the plan on screen: it is run once, however often it is asked for. */
  readonly intent?: object | undefined
}

export interface ResilientRequest {
  readonly selected: RouteQuote
  /** The ranked quotes of the same request. */
  readonly candidates: readonly RouteQuote[]
  /** Fresh quotes, asked for before each fallback. */
  readonly requote?: (() => Promise<readonly RouteQuote[]>) | undefined
  /** Three by default. */
  readonly maxRoutes?: number
}

/** Runs one quote, without a fallback. */
export function executeQuote(quote: RouteQuote, options: ExecuteOptions): Promise<Outcome> {
  return executeQuoteResilient({ selected: quote, candidates: [], maxRoutes: 1 }, options)
}

/** Runs the selected quote, and the next best one when a route has surely failed for a reason of its own. */
export function executeQuoteResilient(routes: ResilientRequest, options: ExecuteOptions): Promise<Outcome> {
  return payOnce(options.intent, async () => {
    let last: Progress = {}
    const onProgress = (progress: Progress) => report(options.onProgress, (last = progress))
    let log: RunLog
    try {
      const { request, swapMeta } = options
      const about = {
        provider: routes.selected.provider,
        accountId: options.account.id,
        ...(swapMeta && { swap: { ...swapMeta, toChainId: request.toChainId } }),
      }
      log = new RunLog(activeChain(request.fromChainId), about, { ...options, onProgress })
    } catch (error) {
      return unsent(error)
    }
    const running = whileRunning(log.run.id, async () => {
      const ended = await tryRoutes(routes, options, log, () => last.step === 'broadcasting')
      await log.saved
      return ended
    })
    return holdDeclines(running.then((outcome) => recorded(outcome, log, options)))
  })
}

async function tryRoutes(
  { selected, requote, maxRoutes = 3, ...routes }: ResilientRequest,
  order: RouteOrder,
  log: RunLog,
  wasOffered: () => boolean,
): Promise<Outcome> {
  const { kind } = selected.execution
  const minOut = quoteMinOut(selected, order.request.slippageBps)
  const isNamed = routes.candidates.filter(({ execution }) => execution.kind === kind).length > 1
  const tried = new Set<string>()
  let { candidates } = routes
  for (let quote = selected; ;) {
    tried.add(quote.provider)
    const via = isNamed ? ` via ${providerShortName(quote.provider)}` : ''
    const untried = quote === selected ? order.untried : undefined
    const outcome = await runQuoteLegs({ order, quote, log, minOut, untried, via })
    // A node that refused the signed bytes still has them, and could publish them beside the next route.
    if (tried.size >= maxRoutes || wasOffered() || !canFallBack(outcome)) return outcome

    candidates = mergeQuotes(candidates, (await requote?.().catch(() => [])) ?? [])
    const affordable = candidates.filter((one) => bridgeFeeOf(one) <= bridgeFeeOf(selected))
    const next = pickFallbackQuote(affordable, tried, minOut, kind)
    if (!next) return outcome
    log.update(afterFallback(log.run, next.provider))
    quote = next
  }
}

async function runQuoteLegs(attempt: Attempt): Promise<Outcome> {
  const { execution } = attempt.quote
  if (execution.kind === 'evm') return runEvmRoute(attempt, execution)
  if (execution.kind !== 'none') return runSolanaRoute(attempt)
  const error = transactionT('leg.err.noPayload')
  attempt.log.append({ label: `No executable payload${attempt.via}`, status: 'error', error })
  return unsent(new UserError(error, { code: 'no-payload' }))
}

/** The person said no to a passkey or holds too little, or an earlier transaction has landed or still may. */
const OWN_ERRORS = ['NotAllowedError', 'AbortError']
const OWN_CODES = ['earlier-landed', 'earlier-open', 'canceled', 'token-short']

function canFallBack(outcome: Outcome): boolean {
  if (outcome.is === 'done' || outcome.is === 'unsure') return false
  const { error } = outcome
  if (OWN_ERRORS.includes(error.name) || OWN_CODES.some((code) => isUserError(error, code))) return false
  return shouldFallBack(outcome.is === 'unsent' ? 'none' : 'reverted', errorTexts(error).first)
}

/** It is paid on top of the amount, so a fallback may not ask for more than the review showed. */
function bridgeFeeOf({ execution }: RouteQuote): bigint {
  return (execution.kind === 'evm' && execution.nativeFeeRaw) || 0n
}

function afterFallback({ provider, legs, fallbacks = [] }: RouteRun, next: string): Partial<RouteRun> {
  const reason = (legs.at(-1)?.error ?? '').slice(0, 160)
  return {
    provider: next,
    legs: legs.map((leg) => (leg.status === 'error' ? { ...leg, status: 'skipped' } : leg)),
    fallbacks: [...fallbacks, { from: provider, to: next, reason }],
  }
}

/** Writes the history's record as soon as the outcome is known, which for an unsure one is later. */
function recorded(outcome: Outcome, log: RunLog, { onProgress }: ExecuteOptions): Outcome {
  const record = (settled: Outcome) => {
    if (settled.is === 'done') report(onProgress, { landed: settled.hash, hash: settled.hash })
    void holdDeclines(recordRun(log.run, settled.is !== 'done'))
  }
  if (outcome.is !== 'unsure') {
    record(outcome)
    return outcome
  }
  const { swap, fromChainId: chainId } = log.run
  if (swap)
    void settleAfter('swap', Promise.resolve(outcome), () => ({
      chainId,
      summary: `${swap.inSymbol} → ${swap.outSymbol}`,
    }))
  const checkStatus = async () => {
    const later = await outcome.checkStatus()
    if (later) record(later)
    return later
  }
  return { ...outcome, checkStatus }
}
