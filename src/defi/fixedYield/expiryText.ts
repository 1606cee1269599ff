import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import type { PendleMarket } from './core/pendleMarket.ts'

/** "Jun 26, 2025", in UTC as the market's own name has it. */
export const expiryText = ({ expiryMs }: PendleMarket): string =>
  new Intl.DateTimeFormat(useLocaleStore.getState().locale, {
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    timeZone: 'UTC',
  }).format(expiryMs)
