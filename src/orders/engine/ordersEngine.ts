import type { TickReport } from '#orders/ordersLoop.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'

import type { OrdersHost } from './ordersHost.ts'
import { engineT as t } from './texts.ts'
import { type Engine, tick } from './tick.ts'

/** One for the page, so that its prices are remembered from pass to pass. */
const engine: Engine = {
  prices: defaultPrices(),
  execute: async () => ({ ran: false, retry: false, alert: t('outside') }),
  lookUp: async () => 'unknown',
}

export const tickOrders = (host: OrdersHost): Promise<TickReport> => tick(engine, host)
