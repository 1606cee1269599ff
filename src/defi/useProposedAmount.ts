import { useState } from 'react'

/**
 * The amount in a form that begins with all that the person holds, or with `usual` where that is nothing. `held` is plain text,
 * absent until it is read; what it becomes later changes nothing. `asked` is the amount that the form was opened with.
 */
export function useProposedAmount(held: string | undefined, usual: string, asked?: string) {
  const [typed, setTyped] = useState<string>()
  const [proposal, setProposal] = useState(asked)
  if (proposal === undefined && held !== undefined) setProposal(held || usual)
  const amount = typed ?? proposal ?? ''
  return { amount, isProposed: typed === undefined, setAmount: setTyped }
}
