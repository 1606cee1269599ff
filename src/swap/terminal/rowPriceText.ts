import { uncheckedText } from '#portfolio/market/priceText.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'

import { priceText } from './core/figureTexts.ts'

/** Too little may stand behind a price that a market names. */
export const rowPriceText = ({ priceUsd, uncheckedPrice }: DiscoverRow): string =>
  !priceUsd && uncheckedPrice ? uncheckedText() : priceText(priceUsd)
