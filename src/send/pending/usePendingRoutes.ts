import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { isSettledOutcome } from '#chains/evm/pendingOutcome.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { RouteRun } from '#swap/core/routeRun.ts'
import { type RouteCheck, activeRouteRuns, checkRoute } from '#swap/execute/routeCheck.ts'

import { pollWhileOpen } from './pollWhileOpen.ts'
import { usePendingRead } from './usePendingRead.ts'

const readRuns = () => activeRouteRuns(Date.now())
/** A check holds only for the steps that it looked at. */
const keyOf = ({ id, legs }: RouteRun) => `${id} ${legs.map(({ status, hash = '' }) => status + hash).join()}`

/** The swaps that were cut off or aren't confirmed, each with the last look at it. */
export function usePendingRoutes(): { run: RouteRun; check: RouteCheck | undefined }[] {
  const queries = useQueryClient()
  const runs = usePendingRead(readRuns) ?? []
  const [checks, setChecks] = useState<ReadonlyMap<string, RouteCheck>>(new Map())
  const routes = runs.map((run) => ({ run, check: checks.get(keyOf(run)) }))
  const open = routes.filter(({ check }) => !check || !isSettledOutcome(check.state)).map(({ run }) => run)
  const checkAll = useLatestCallback(async () => {
    const networks = effectiveNetworks(useSettingsStore.getState())
    const found = new Map<string, RouteCheck>()
    for (const run of open)
      found.set(
        keyOf(run),
        await checkRoute(
          networks.find(({ id }) => id === run.fromChainId),
          run,
        ),
      )
    return found
  })
  const subject = open.map(keyOf).join()
  useEffect(() => {
    if (subject === '') return undefined
    return pollWhileOpen(checkAll, (found) => {
      setChecks((before) => new Map([...before, ...found]))
      if ([...found.values()].some(({ state }) => state === 'confirmed')) refreshMoney(queries)
    })
  }, [subject, checkAll, queries])
  return routes
}
