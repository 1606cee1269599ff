import { queryClient } from '#app/storage/queryClient.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { TickReport } from '#orders/loop/ordersLoop.ts'
import { otherPricesNow, pricesNow } from '#orders/rules/pricesNow.ts'

import { autopilotExecutor } from './autopilotExecutor.ts'
import type { OrdersHost } from './ordersHost.ts'
import { type Engine, tick } from './tick.ts'

/** A pass comes every 15 seconds, and has time for a slow market. */
const SILENT_MS = 6000

/** Trading code loads when a rule needs it. */
export const engine: Engine = {
  pricesNow: () => pricesNow(SILENT_MS),
  otherPricesNow,
  quotePrice: async (...asked) => (await import('./quotePrice.ts')).quotePrice(...asked),
  execute: autopilotExecutor(async (run) =>
    (await import('#orders/autopilot/runAutopilotAction.ts')).runAutopilotAction(run),
  ),
  lookUp: async (run, rule) => (await import('./lookUpRun.ts')).lookUpRun(run, rule),
}

export async function tickOrders(host: OrdersHost): Promise<TickReport | undefined> {
  const report = await tick(engine, host)
  // The trade is offered at the new price, so the balances around it must be valued anew as well.
  if (report && report.ran + report.alerted > 0) refreshMoney(queryClient)
  return report
}
