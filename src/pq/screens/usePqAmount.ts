import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import { readPqAmount } from './readPqAmount.ts'
import { useHeldRaw } from './useHeldRaw.ts'
import type { PqAccountView } from './usePqAccount.ts'

/** A typed amount of a coin of the account, against what the account can send of it. */
export function usePqAmount(
  view: PqAccountView,
  token: PortfolioToken,
  text: string,
  most: 'sendable' | 'swappable' = 'sendable',
) {
  const held = useHeldRaw(view, token)
  // Of the network's own coin, some stays for the fee.
  return readPqAmount(text, token, token.address === 'native' ? view.fees?.[most] : held)
}
