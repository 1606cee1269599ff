import { parseAmount } from '#lib/amounts/baseUnits.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import { sumOf } from './sums.ts'
import { pqT as t } from './texts.ts'
import { useHeldRaw } from './useHeldRaw.ts'
import type { PqAccountView } from './usePqAccount.ts'

/** A typed amount of a coin of the account, against what the account can send of it. */
export function usePqAmount(view: PqAccountView, token: PortfolioToken, text: string) {
  const held = useHeldRaw(view, token)
  // Of the network's own coin, some stays for the fee.
  const most = token.address === 'native' ? view.fees?.sendable : held
  const typed = parseAmount(text, token.decimals)
  const raw = typeof typed === 'bigint' ? typed : 0n
  const fault =
    typed === 'tooFine'
      ? t('amount.tooFine', token)
      : most !== undefined && raw > most
        ? most === 0n
          ? t('amount.none', token)
          : t('amount.tooMuch', { amount: sumOf(most, token) })
        : undefined
  const missing = fault ?? (raw === 0n || most === undefined ? t('send.missingAmount') : undefined)
  return { raw, most, fault, missing }
}
