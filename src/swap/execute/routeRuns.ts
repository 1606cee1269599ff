// The stored runs. The pending strip reads them, so nothing here may import the executor or a provider.

import { announced } from '#chains/evm/sentLedger.ts'
import { swapKeys } from '#config/storageKeys/swap.ts'
import { asRecord } from '#lib/asValue.ts'
import { recordList } from '#lib/recordList.ts'
import { type RouteRun, isInFlight } from '#swap/core/routeRun.ts'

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

/** Held while a tab works on the run. A run in flight whose lock is free was cut off. */
export const runLockName = (id: string): string => `zelvar-route-${id}`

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
