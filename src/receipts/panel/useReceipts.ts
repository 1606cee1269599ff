import { useEffect, useState } from 'react'

import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { listReceipts, onReceiptsChange } from '#receipts/receiptStore.ts'

/** Newest first, read again on every change; absent while they are read, "unreadable" when they can't be. */
export function useReceipts(): readonly AgentReceipt[] | 'unreadable' | undefined {
  const [receipts, setReceipts] = useState<readonly AgentReceipt[] | 'unreadable'>()
  useEffect(() => {
    const read = () =>
      void listReceipts().then(setReceipts, (error: unknown) => {
        console.error(error)
        setReceipts('unreadable')
      })
    read()
    return onReceiptsChange(read)
  }, [])
  return receipts
}
