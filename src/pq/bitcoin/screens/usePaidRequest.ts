import { useEffect, useRef } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import type { PqbtcSendRequest } from '#pq/bitcoin/PqbtcSendRequest.ts'

import { paymentFor } from './paymentFor.ts'

/** Whether an earlier visit has paid what is asked for, and the way to tell who asked: each piece of news once. */
export function usePaidRequest(request: PqbtcSendRequest | undefined, view: PqbtcVaultView | undefined) {
  const told = useRef<string>(undefined)
  const tell = useLatestCallback((txid?: string) => {
    if (!request || told.current === txid || (txid === undefined && told.current !== undefined)) return
    told.current = txid ?? ''
    if (txid === undefined) request.onMaybeSent()
    else request.onSent(txid)
  })
  const paid = request && view && paymentFor(request, view)
  const isSigned = paid !== undefined && paid.is !== 'planned'
  const txid = paid?.is === 'seen' ? paid.txid : undefined
  useEffect(() => {
    if (isSigned) tell(txid)
  }, [isSigned, txid, tell])
  return { paid, tell }
}
