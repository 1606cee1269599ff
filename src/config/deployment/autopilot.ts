import { routes } from './routes.ts'

export const autopilot: { readonly enabled: boolean; readonly blockedTargets: readonly string[] } = {
  /** Off, the agent vault runs no trade, whatever it was granted. Sweeping and revoking go on working. */
  enabled: true,
  /** Never called under a policy. The rebate auction takes some 26M gas, which is more than a gas tank holds. */
  blockedTargets: [routes.candor.rebateRouter],
}
