// The stored runs. The pending strip reads them, so nothing here may import the executor or a provider.

import { announced } from '#chains/payments.ts'
import { swapKeys } from '#config/storageKeys/swap.ts'
import { asRecord } from '#lib/asValue.ts'
import { recordList } from '#lib/recordList.ts'
import { isLockHeld, withLock } from '#lib/withLock.ts'
import { recordSwap } from '#receipts/recordSwap.ts'
import { type RouteRun, isInFlight, isSwapLeg } from '#swap/core/routeRun.ts'

const runs = recordList<RouteRun>({
  key: swapKeys.routes,
  keep: 25,
  idOf: ({ id }) => id,
  isItem: isRouteRun,
})

export const saveRouteRun = (run: RouteRun): Promise<void> => announced(runs.save(run))

/** Runs with a step that hasn't ended or isn't confirmed, newest first. */
export async function inflightRoutes(): Promise<RouteRun[]> {
  return (await runs.read()).filter(isInFlight)
}

/** Enters a run that has ended in the swap history, under the swap's own transaction. An approval alone is no swap. */
export async function recordRun(
  { swap, legs, createdAt, fromChainId }: RouteRun,
  failed: boolean,
): Promise<void> {
  const { hash, explorer = '' } = legs.findLast((leg) => isSwapLeg(leg) && leg.hash) ?? {}
  if (swap && hash)
    await recordSwap({ ...swap, ts: createdAt, fromChainId, hash, explorer, failed }).catch(console.error)
}

const lockOf = (id: string) => `zelvar-route-${id}`

/** Marks the run as being worked on, for every tab, until `work` ends or its page is gone. */
export const whileRunning = <Result>(id: string, work: () => Promise<Result>) => withLock(lockOf(id), work)

/** A run in flight that isn't running was cut off. */
export const isRunning = (id: string): Promise<boolean> => isLockHeld(lockOf(id))

function isRouteRun(value: unknown): value is RouteRun {
  const { id, createdAt, provider, fromChainId, legs } = asRecord(value)
  const isLeg = (leg: unknown) => ['label', 'status'].every((key) => typeof asRecord(leg)[key] === 'string')
  return (
    [id, provider, fromChainId].every((text) => typeof text === 'string') &&
    typeof createdAt === 'number' &&
    Array.isArray(legs) &&
    legs.every(isLeg)
  )
}
