import { useEffect, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'

/** In dollars: nothing where either side has no private balance. */
export type HiddenFunds = (to: string) => Promise<number>

/**
 * Whoever can pay privately does so unless they decide otherwise. The answer may come late: it changes nothing once the
 * person has chosen or reads the last page.
 */
export function useHiddenByDefault(
  hiddenFunds: HiddenFunds | undefined,
  /** None where the amount can't be hidden. */
  payment: { readonly to: string; readonly amount: number } | undefined,
  mayChange: boolean,
): [hides: boolean, choose: (hides: boolean) => void] {
  const [chosen, choose] = useState<boolean>()
  const [byDefault, setByDefault] = useState(false)
  const [funds, setFunds] = useState<{ to: string; usd: number }>()
  const ask = useLatestCallback(async (to: string) => setFunds({ to, usd: (await hiddenFunds?.(to)) ?? 0 }))
  const to = payment?.to
  useEffect(() => {
    if (to) ask(to).catch(() => undefined)
  }, [to, ask])
  const covers = Boolean(funds && payment && funds.to === to && funds.usd >= payment.amount)
  if (mayChange && covers !== byDefault) setByDefault(covers)
  return [chosen ?? byDefault, choose]
}
