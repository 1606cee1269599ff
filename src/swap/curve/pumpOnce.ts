import type { PumpTradeRequest } from './requestPumpTradeTx.ts'

/** Two equal trades of one coin would be two purchases: each waits until the one before can't land any more. */
export const pumpOnce = ({ action, mint }: Pick<PumpTradeRequest, 'action' | 'mint'>): string =>
  `pump.fun ${action} ${mint}`
