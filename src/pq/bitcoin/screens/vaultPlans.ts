import type { PqbtcKeyRef, PqbtcPlan, PqbtcSpendRequest } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import { withLock } from '#lib/withLock.ts'
import { forgetSearchProgress } from '#pq/bitcoin/search/searchProgress.ts'

/** A plan to cancel. Without its id, whatever the key has planned. */
export type PlanRef = PqbtcKeyRef & { readonly keyId: string; readonly planId?: string }

/** What the keys of a vault have planned. A key holds one plan, so a new one waits until the last is cancelled. */
export function vaultPlans(
  accountId: string,
  handle: Pick<PqbtcVaultHandle, 'plan' | 'cancelPlan' | 'status'>,
) {
  const inTurn = <T>(work: () => Promise<T>) => withLock(`zelvar-pqbtc-plans:${accountId}`, work)
  const cancel = async ({ network, level, index, keyId, planId }: PlanRef) => {
    await handle.cancelPlan({ network, level, index, ...(planId !== undefined && { planId }) })
    if (planId !== undefined) forgetSearchProgress({ keyId, planId })
  }
  return {
    /** Nothing when the person has gone back meanwhile: then the key is free again. */
    make: (request: PqbtcSpendRequest, signal: AbortSignal) =>
      inTurn(async (): Promise<PqbtcPlan | undefined> => {
        if (signal.aborted) return undefined
        const plan = await handle.plan(request)
        if (!signal.aborted) return plan
        await cancel(plan)
        return undefined
      }),
    /** What an earlier visit has planned, unless it is signed. */
    find: ({ network, level, index }: PqbtcKeyRef) =>
      inTurn(async (): Promise<PqbtcPlan | undefined> => {
        const [key] = await handle.status(network, level, index, 1)
        return key?.use ? undefined : key?.plan
      }),
    drop: (plan: PlanRef) => inTurn(() => cancel(plan)),
  }
}
