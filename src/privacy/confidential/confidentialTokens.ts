import { confidentialTokens } from '#config/deployment/confidential.ts'
import { isAddressEqual } from 'viem'

import type { PaidOut } from '#chains/payments.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export interface ConfidentialToken {
  readonly key: 'usdc' | 'mon'
  readonly symbol: string
  /** Its name while it is hidden. */
  readonly hidden: string
  readonly decimals: number
  readonly token: Hex
  /** Goes in and comes out as the network's own coin. */
  readonly native: boolean
}

export const CONFIDENTIAL_TOKENS: readonly ConfidentialToken[] = [
  {
    key: 'usdc',
    symbol: 'USDC',
    hidden: 'cUSDC',
    decimals: 6,
    token: confidentialTokens.usdc,
    native: false,
  },
  { key: 'mon', symbol: 'MON', hidden: 'cMON', decimals: 18, token: confidentialTokens.wmon, native: true },
]

/** For the list of payments, which isn't sealed: neither whom a private one went to nor how much it moved. */
export function hiddenPayment(token: Hex): PaidOut {
  const symbol = CONFIDENTIAL_TOKENS.find((one) => isAddressEqual(one.token, token))?.hidden ?? ''
  return { to: '', coin: { address: token, symbol }, amount: null, use: 'private' }
}
