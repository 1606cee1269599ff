import { queryClient } from '#app/storage/queryClient.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import { launchpadPrices } from '#portfolio/launchpads/launchpadPrices.ts'
import { promptPrices, LayeredPrices } from '#portfolio/market/prices.ts'
import type { TickReport } from '#orders/loop/ordersLoop.ts'

import { autopilotExecutor } from './autopilotExecutor.ts'
import type { OrdersHost } from './ordersHost.ts'
import { type Engine, tick } from './tick.ts'

/** One for the page, so that its prices are remembered from pass to pass. Trading code loads when a rule needs it. */
const engine: Engine = {
  prices: promptPrices(),
  launchpads: new LayeredPrices([launchpadPrices]),
  pricesNow: () => new LayeredPrices([promptPrices(), launchpadPrices]),
  execute: autopilotExecutor(async (run) =>
    (await import('#orders/autopilot/runAutopilotAction.ts')).runAutopilotAction(run),
  ),
  lookUp: async (run, rule) => (await import('./lookUpRun.ts')).lookUpRun(run, rule),
}

export async function tickOrders(host: OrdersHost): Promise<TickReport> {
  const report = await tick(engine, host)
  // The trade is offered at the new price, so the balances around it must be valued anew as well.
  if (report.ran + report.alerted > 0) refreshMoney(queryClient)
  return report
}
