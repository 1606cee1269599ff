import { displayNumber } from '#lib/amounts/displayNumber.ts'

import type { CallOptions } from './sendCall.ts'

/** For the ledger of sent payments: MON that goes somewhere, at no known price. A call without any moved no amount. */
export const monPayment = (recipient: string, wei: bigint): NonNullable<CallOptions['record']> => ({
  symbol: 'MON',
  amountUi: wei > 0n ? displayNumber(wei, 18) : null,
  recipient,
  usdAtSend: null,
  passkeyAccount: false,
})
