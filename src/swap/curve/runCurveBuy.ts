import { humanizeError } from '#app/i18n/humanizeError.ts'
import { isChainNative } from '#core/chains/nativeToken.ts'
import { type OnProgress, type Outcome, withFate } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { type JobOutcome, type JobStep, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'
import type { RouteRequest } from '#swap/core/route.ts'
import { routeBetween } from '#swap/core/routeBetween.ts'
import { executeQuote } from '#swap/execute/executeQuote.ts'
import { ensureFeeFreeTokens } from '#swap/routing/feeFreeTokens.ts'
import { RoutingEngine } from '#swap/routing/RoutingEngine.ts'

import { spendableArrival } from './core/curveAmounts.ts'
import type { CurveBuy } from './curveTrade.ts'
import { curveT as t } from './texts.ts'

/** The coin that a launchpad's curves are priced in. */
export interface CurveCoin {
  readonly venue: string
  readonly chainId: 'solana' | 'monad'
  readonly symbol: string
  readonly decimals: number
  /** Of a conversion, for the buy's own network fee and rent. */
  readonly keptBack: bigint
  /** A balance that rises by more than this ends the wait for a conversion. */
  readonly arrivalThreshold: bigint
  readonly notConverted: 'pump.notConverted' | 'nad.notConverted'
  readonly readBalance: (owner: string) => Promise<bigint>
}

/** Spends `amount` of the curve's coin. With `feePaid` the conversion has carried the service fee. */
export type BuyWithCoin = (amount: bigint, feePaid: boolean, onProgress: OnProgress) => Promise<Outcome>

const CONVERSION_SLIPPAGE_BPS = 150
const ARRIVAL_WAIT = { everyMs: 4_000, timeoutMs: 180_000 }

/** A buy as a job: after a conversion it can end "partial", and `resume` then buys with what has arrived by that time. */
export function runCurveBuy(request: CurveBuy, coin: CurveCoin, buy: BuyWithCoin): Promise<JobOutcome> {
  const { payToken, amountRaw } = request
  const label = t('step.buy', { venue: coin.venue })
  if (payToken.chainId === coin.chainId && isChainNative({ chainId: coin.chainId, token: payToken.address }))
    return runJob([{ label, send: (onProgress) => buy(amountRaw, false, onProgress) }], request)

  const names = { symbol: payToken.symbol, coin: coin.symbol }
  const owner = addressOn(coin.chainId, request)
  const conversion = { before: 0n, quoted: 0n }
  const steps: JobStep[] = [
    {
      label: t('step.convert', names),
      leaves: t('converted', names),
      send: async (onProgress) => {
        onProgress({ doing: t('converting', names) })
        const route = conversionRequest(request, coin)
        const [before, { best: quote }] = await Promise.all([
          coin.readBalance(owner),
          ensureFeeFreeTokens().then(() => new RoutingEngine().quote(route)),
        ])
        if (!quote) throw new UserError(t('noRoute', names), { code: 'no-route' })
        Object.assign(conversion, { before, quoted: quote.outAmountRaw })
        const { account, keyring, executeRoute } = request
        const outcome = await (executeRoute?.(quote, onProgress) ??
          executeQuote(quote, { account, keyring, request: route, onProgress }))
        return explained(outcome, payToken.symbol, coin)
      },
    },
    {
      label,
      send: async (onProgress) => {
        onProgress({ doing: t('waiting', names) })
        const arrived = await waitForArrival(coin, owner, conversion.before)
        const amount = spendableArrival(arrived, conversion.quoted, coin.keptBack)
        if (amount === 0n) throw new UserError(t('notArrived', names), { code: 'not-arrived' })
        return buy(amount, true, onProgress)
      },
    },
  ]
  return runJob(steps, request)
}

const addressOn = (chainId: string, { account }: CurveBuy) =>
  chainId === 'solana' ? account.solanaAddress : account.evmAddress

function conversionRequest(request: CurveBuy, coin: CurveCoin): RouteRequest {
  const { payToken, amountRaw } = request
  return {
    ...routeBetween(
      { ...payToken, owner: addressOn(payToken.chainId, request) },
      { ...coin, address: 'native', owner: addressOn(coin.chainId, request) },
    ),
    amountRaw,
    slippageBps: CONVERSION_SLIPPAGE_BPS,
  }
}

/** An unsure conversion keeps its own words: it must not read as one that failed. */
function explained(outcome: Outcome, symbol: string, { notConverted }: CurveCoin): Outcome {
  if (outcome.is === 'done' || outcome.is === 'unsure') return outcome
  const error = humanizeError(outcome.error).replace(/[.。]$/, '')
  const failure = new UserError(t(notConverted, { symbol, error }), { cause: outcome.error })
  return { ...outcome, error: withFate(failure, outcome.is) }
}

/** By how much the balance has risen; when time runs out, by how much it had at the last read. */
async function waitForArrival(coin: CurveCoin, owner: string, before: bigint): Promise<bigint> {
  let arrived = 0n
  await pollUntil(async () => {
    arrived = (await coin.readBalance(owner)) - before
    return arrived > coin.arrivalThreshold ? arrived : undefined
  }, ARRIVAL_WAIT)
  return arrived
}
