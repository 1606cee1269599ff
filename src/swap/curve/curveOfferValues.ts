import { formatAmount } from '#lib/format/amount.ts'
import { nadFunMarketCapUsd } from '#portfolio/launchpads/core/nadFunToken.ts'
import { CURVE_STAGE_KEYS, pickerT } from '#portfolio/picker/texts.ts'
import { reviewT } from '#swap/review/texts.ts'

import {
  type LaunchpadToken,
  launchpadNativeSymbol,
  launchpadStageText,
  launchpadVenueName,
} from './launchpadToken.ts'

/** `extra` is " (name) · market cap", as far as known. */
export function curveOfferValues(launched: LaunchpadToken) {
  const [name, cap] =
    launched.kind === 'pumpfun'
      ? [launched.coin.name, launched.coin.usd_market_cap]
      : [launched.token.name, nadFunMarketCapUsd(launched.token)]
  const worth = cap && cap > 0 ? ` · ${reviewT('curve.mcap', { amount: formatAmount(cap, 0) })}` : ''
  return {
    venue: launchpadVenueName(launched),
    stage: pickerT(CURVE_STAGE_KEYS[launchpadStageText(launched)]),
    extra: (name ? ` (${name})` : '') + worth,
    paidIn: launchpadNativeSymbol(launched),
  }
}
