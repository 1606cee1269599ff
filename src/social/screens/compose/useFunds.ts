import { useEffect, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { currentMaxFee } from '#chains/mail/monadChain.ts'
import { personaBalance } from '#social/personas/personaAddress.ts'
import { useSection } from '#social/screens/useSection.ts'

/** What a transaction costs now and what the persona has. Read again after each try to post. */
export function useFunds(busy: boolean): { fee: bigint | undefined; balance: bigint | undefined } {
  const { address } = useSection().writer
  const [funds, setFunds] = useState<{ of: string; fee: bigint; balance: bigint }>()
  const read = useLatestCallback(async () => {
    if (!address) return
    const [fee, balance] = await Promise.all([currentMaxFee(), personaBalance(address)])
    setFunds({ of: address, fee, balance })
  })
  useEffect(() => {
    // What was known stays if no node answers.
    if (!busy) read().catch(() => undefined)
  }, [address, busy, read])
  return { fee: funds?.fee, balance: funds?.of === address ? funds?.balance : undefined }
}
