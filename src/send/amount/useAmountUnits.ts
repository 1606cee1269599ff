import { useState } from 'react'

import { amountForUsd } from '#lib/amounts/dollars.ts'

export interface AmountUnits {
  unit: 'token' | 'usd'
  usdText: string
  setUsdText: (text: string) => void
  /** What the typed dollars buy; null when they buy nothing. */
  converted: string | null
  /** A price decided how much it is, also where the coins that dollars bought are shown again. */
  isPriced: boolean
  amountText: string
  switchUnit: () => void
  setToken: (text: string) => void
  price: number | null
}

export function useAmountUnits({
  amount,
  setAmount,
  price,
  decimals,
}: {
  amount: string
  setAmount: (text: string) => void
  price: number | null
  decimals: number
}): AmountUnits {
  const [unit, setUnit] = useState<AmountUnits['unit']>('token')
  const [usdText, setUsdText] = useState('')
  // Until somebody changes the dollars they only show the amount: in whole cents they can come to more than there is.
  const [shown, setShown] = useState({ usdText: '', amount: '' })
  const bought = usdText !== '' && usdText === shown.usdText ? shown.amount : undefined
  const converted = unit === 'usd' ? (bought ?? amountForUsd(usdText, price, decimals)) : null
  const amountText = unit === 'usd' ? (converted ?? '') : amount
  const [lastPriced, setLastPriced] = useState('')
  // Whoever types it anew means it, also when it's the same number.
  if (lastPriced !== '' && lastPriced !== amountText) setLastPriced('')
  const isPriced =
    (unit === 'usd' && bought === undefined) || (lastPriced !== '' && lastPriced === amountText)
  return {
    unit,
    usdText,
    setUsdText,
    converted,
    isPriced,
    amountText,
    switchUnit: () => {
      if (unit === 'usd') {
        if (isPriced) setLastPriced(amountText)
        setAmount(amountText)
        setUnit('token')
      } else if (price) {
        const dollars = Number(amount) > 0 ? (Number(amount) * price).toFixed(2) : ''
        setUsdText(dollars)
        setShown({ usdText: dollars, amount })
        setUnit('usd')
      }
    },
    setToken: (text) => {
      setUnit('token')
      setAmount(text)
    },
    price,
  }
}
