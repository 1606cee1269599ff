import type { PendleMarket } from './pendleMarket.ts'

/** "Jun 26, 2025", in UTC as the market's own name has it. */
export const expiryText = ({ expiryMs }: PendleMarket): string =>
  new Intl.DateTimeFormat('en-US', { dateStyle: 'medium', timeZone: 'UTC' }).format(expiryMs)
