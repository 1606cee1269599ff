import { activeChain } from '#chains/activeChain.ts'
import { type TxLookup, lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { type LegState, legOutcome, routeOutcome } from '#chains/evm/pendingOutcome.ts'
import { dismissedRoutes } from '#chains/evm/sentLedger.ts'
import { readSignature } from '#chains/solana/solanaSignature.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { type RouteRun, isSwapLeg } from '#swap/core/routeRun.ts'

import { inflightRoutes, isRunning, recordRun } from './routeRuns.ts'

export interface RouteCheck {
  readonly state: ReturnType<typeof routeOutcome>
  readonly legs: readonly LegState[]
}

export interface EarlierSwap {
  readonly run: RouteRun
  readonly hasLanded: boolean
}

const SHOWN_FOR_MS = 7 * 24 * 3_600_000
/** Until then somebody who reloaded the page may take a swap that landed unseen for lost. */
const LANDED_MATTERS_MS = 10 * 60_000
/** A stuck store never stops a swap. */
const STORE_MS = 1500

/** The runs of every account that are worth a card. None when the store can't be read. */
export async function activeRouteRuns(now: number): Promise<RouteRun[]> {
  const [runs, dismissed] = await Promise.all([inflightRoutes().catch(() => []), dismissedRoutes()])
  return runs.filter(({ id, createdAt }) => !dismissed.includes(id) && now - createdAt < SHOWN_FOR_MS)
}

/**
 * What the network says of a run. Only the swap's own transaction decides: a confirmed approval is no swap, and a fee
 * that was never sent doesn't undo one. A run that turns out to have ended enters the swap history.
 */
export async function checkRoute(chain: ChainDescriptor | undefined, run: RouteRun): Promise<RouteCheck> {
  const running = await isRunning(run.id)
  const legs: LegState[] = []
  for (const leg of run.legs)
    legs.push(legOutcome(leg, chain && leg.hash ? await lookUp(chain, leg.hash) : undefined))
  const swap = legs[run.legs.findLastIndex((leg) => isSwapLeg(leg) && leg.status !== 'skipped')]
  const found = routeOutcome([swap ?? 'not-sent'])
  // A tab that still works on it may yet send the swap, or try another route.
  const state = running && found !== 'confirmed' ? 'pending' : found
  if (state === 'confirmed' || state === 'failed') await recordRun(run, state === 'failed')
  return { state, legs }
}

/** The account's swaps of the same coins that were left before their end, and may still land or just have: the next could repeat them. */
export async function earlierSwaps(
  pair: Required<Pick<RouteRun, 'fromChainId' | 'accountId'>> & NonNullable<RouteRun['swap']>,
): Promise<EarlierSwap[]> {
  const now = Date.now()
  const runs = await withTimeout(activeRouteRuns(now), STORE_MS, [])
  const isSame = ({ fromChainId, swap, accountId = pair.accountId }: RouteRun) =>
    accountId === pair.accountId &&
    fromChainId === pair.fromChainId &&
    swap?.toChainId === pair.toChainId &&
    swap.inSymbol === pair.inSymbol &&
    swap.outSymbol === pair.outSymbol
  const found = runs.filter(isSame).map(async (run) => {
    const { state } = await checkRoute(activeChain(run.fromChainId), run)
    const matters =
      state === 'confirmed'
        ? now - run.createdAt < LANDED_MATTERS_MS
        : state === 'pending' || state === 'unknown'
    return matters ? [{ run, hasLanded: state === 'confirmed' }] : []
  })
  return (await Promise.all(found)).flat()
}

async function lookUp(chain: ChainDescriptor, hash: string): Promise<TxLookup['status']> {
  if (chain.kind === 'evm') return (await lookupTxStatus(chain, hash as Hex)).status
  const found = await readSignature(chain, hash, { searchTransactionHistory: true }).catch(() => undefined)
  if (found?.is === 'open') return found.isSeen ? 'pending' : 'unknown'
  return found ? ({ confirmed: 'success', failed: 'reverted' } as const)[found.is] : 'unknown'
}
