import { useState } from 'react'

/**
 * The amount in a form that begins with all that the person holds, or with `usual` where that is nothing. It follows what is
 * held until something is typed, and again after "Max". `held` is plain text, absent until it is read; `asked` is the amount
 * that the form was opened with.
 */
export function useProposedAmount(held: string | undefined, usual: string, asked?: string) {
  const [typed, setTyped] = useState<string>()
  const [isAll, setAll] = useState(asked === undefined)
  const all = held === undefined ? '' : held || usual
  return {
    amount: isAll ? all : (typed ?? asked ?? ''),
    isProposed: isAll || typed === undefined,
    isAll,
    setAmount: (text: string) => {
      setAll(false)
      setTyped(text)
    },
    takeAll: () => setAll(true),
  }
}
