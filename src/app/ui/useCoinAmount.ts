import { useState } from 'react'

import { normalizeAmountText } from '#lib/amounts/amountInput.ts'

/**
 * A typed amount that belongs to its coin: when a form has to show another one, because the first can't be read or is
 * gone, "5 USDC" must not become 5 of that. Without a `token`, the first amount is for any coin.
 */
export function useCoinAmount(
  coin: string | undefined,
  first: { amount?: string | undefined; token?: string | undefined } = {},
) {
  const [typed, setTyped] = useState(() => ({
    text: normalizeAmountText(first.amount),
    coin: first.token?.toLowerCase(),
  }))
  const shown = coin?.toLowerCase()
  const text = typed.coin === undefined || typed.coin === shown ? typed.text : ''
  return [text, (next: string) => setTyped({ text: next, coin: shown })] as const
}
