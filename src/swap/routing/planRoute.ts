import { curatedToken } from '#portfolio/core/bundledTokens.ts'
import { type HubToken, hubsFor } from '#swap/core/hubsFor.ts'
import type { FeeLine, QuoteSet, RouteQuote, RouteRequest } from '#swap/core/route.ts'

import type { RoutingEngine } from './RoutingEngine.ts'

export interface PlannedLeg {
  readonly request: RouteRequest
  readonly quote: RouteQuote
  readonly label: string
  readonly dependsOnPrevious: boolean
}

export interface RoutePlan {
  readonly kind: 'direct' | 'two-hop'
  readonly legs: readonly PlannedLeg[]
  readonly outAmountRaw: bigint
  readonly outDecimals: number
  readonly etaSeconds: number | undefined
  readonly fees: readonly FeeLine[]
  /** The hub of a two-hop plan. */
  readonly via?: { readonly chainId: string; readonly token: string; readonly symbol: string }
  /** The second leg was quoted for the first one's expected output, not for what will arrive. */
  readonly needsRequote: boolean
}

export interface PlanAnswer {
  readonly plan: RoutePlan | undefined
  readonly direct: QuoteSet
  /** Why there is no plan. */
  readonly reason?: 'same-asset' | 'unavailable' | 'no-route' | 'no-hub'
}

export interface PlanOptions {
  readonly softDeadlineMs?: number
  readonly maxHubs?: number
  readonly signal?: AbortSignal | undefined
}

type Ask = (request: RouteRequest) => Promise<QuoteSet>

/** The direct route; without one, a swap into a well-known token of the source chain and a bridge from there. */
export async function planRoute(
  engine: RoutingEngine,
  request: RouteRequest,
  { softDeadlineMs, maxHubs = 2, signal }: PlanOptions = {},
): Promise<PlanAnswer> {
  const ask: Ask = (leg) => engine.quote(leg, softDeadlineMs, signal)
  const direct = await ask(request)
  const none = (reason: NonNullable<PlanAnswer['reason']>) => ({ plan: undefined, direct, reason })
  if (direct.sameAsset) return none('same-asset')
  if (direct.best) return { plan: directPlan(request, direct.best), direct }
  if (!direct.primaryAnswered && direct.errors.length > 0) return none('unavailable')
  if (request.fromChainId === request.toChainId) return none('no-route')

  const hubs = hubsFor(request.fromChainId, request.fromToken)
  if (hubs.length === 0) return none('no-hub')
  for (const hub of hubs.slice(0, maxHubs)) {
    const plan = await planThrough(hub, request, ask)
    if (plan) return { plan, direct }
  }
  return none('no-route')
}

function directPlan(request: RouteRequest, quote: RouteQuote): RoutePlan {
  const { outAmountRaw, outDecimals, etaSeconds, fees } = quote
  const legs = [legOf(request, quote, false)]
  return { kind: 'direct', legs, outAmountRaw, outDecimals, etaSeconds, fees, needsRequote: false }
}

async function planThrough(hub: HubToken, request: RouteRequest, ask: Ask): Promise<RoutePlan | undefined> {
  const { fromChainId: chainId, fromAddress } = request
  const toHub = {
    ...request,
    toChainId: chainId,
    toToken: hub.address,
    toDecimals: hub.decimals,
    toAddress: fromAddress,
  }
  const { best: swap } = await ask(toHub)
  if (!swap) return undefined
  const fromHub = {
    ...request,
    fromToken: hub.address,
    fromDecimals: hub.decimals,
    amountRaw: swap.outAmountRaw,
  }
  const { best: bridge } = await ask(fromHub)
  if (!bridge) return undefined
  return {
    kind: 'two-hop',
    legs: [legOf(toHub, swap, false), legOf(fromHub, bridge, true)],
    outAmountRaw: bridge.outAmountRaw,
    outDecimals: bridge.outDecimals,
    etaSeconds:
      swap.etaSeconds === undefined || bridge.etaSeconds === undefined
        ? undefined
        : swap.etaSeconds + bridge.etaSeconds,
    fees: [...swap.fees, ...bridge.fees],
    via: { chainId, token: hub.address, symbol: hub.symbol },
    needsRequote: true,
  }
}

function legOf(request: RouteRequest, quote: RouteQuote, dependsOnPrevious: boolean): PlannedLeg {
  const { fromChainId, toChainId } = request
  const [from, to] = [nameOf(fromChainId, request.fromToken), nameOf(toChainId, request.toToken)]
  const label =
    fromChainId === toChainId
      ? `Swap ${from} → ${to} on ${fromChainId}`
      : `Bridge ${from} on ${fromChainId} → ${to} on ${toChainId}`
  return { request, quote, label, dependsOnPrevious }
}

function nameOf(chainId: string, token: string): string {
  return curatedToken(chainId, token)?.symbol ?? (token === 'native' ? token : `${token.slice(0, 6)}…`)
}
