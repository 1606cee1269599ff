import { keyring } from '#keyring/client/keyring.ts'
import type { UnattendedMode } from '#orders/unattendedModes.ts'
import { needsNoReview } from '#orders/agentLimits.ts'

import { isAutoTradeOn } from './isAutoTradeOn.ts'

export const AUTO_TRADE_MODES: readonly UnattendedMode[] = [
  {
    who: 'autotrade',
    applies: (action, settings) => isAutoTradeOn(settings) && needsNoReview(action),
    load: () => import('./runMainAutoTrade.ts').then((file) => (run) => file.runMainAutoTrade(run, keyring)),
  },
  {
    who: 'autotrade',
    applies: ({ tool }, settings, { nearAddress }) =>
      isAutoTradeOn(settings) && tool === 'near_swap' && nearAddress !== '',
    load: () => import('./runNearAutoTrade.ts').then((file) => (run) => file.runNearAutoTrade(run, keyring)),
  },
]
