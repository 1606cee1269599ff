import { chainLabel } from '#chains/chainLabel.ts'
import type { PrivateArrival } from '#portfolio/private/privateArrivals.ts'

import type { ActivityRow } from './activityRow.ts'
import { activityT } from './texts.ts'

/** A private payment as it came, whether or not it was moved on since. */
export const arrivalRow = ({ address, at, symbol, amount, from = '' }: PrivateArrival): ActivityRow => ({
  key: `private:${address}`,
  chainId: 'monad',
  chainName: chainLabel('monad'),
  hash: '',
  timestamp: at,
  explorer: '',
  kind: 'received',
  status: 'confirmed',
  title: activityT('activity.privately'),
  amountUi: amount,
  symbol,
  counterparty: from || null,
  feeUi: null,
  feeSymbol: null,
  usdAtTime: null,
  source: 'this wallet',
})
