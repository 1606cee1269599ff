import { agentKeys } from '#config/storageKeys/agent.ts'
import { attempt } from '#lib/attempt.ts'
import { listenTo } from '#lib/listenTo.ts'
import { recordList } from '#lib/recordList.ts'

import { type AgentReceipt, type ReceiptAnchor, isReceipt } from './core/receipt.ts'

type Receipts = readonly AgentReceipt[]

const PROPOSAL_LIFE_MS = 30 * 60_000

/** One list for the device: a receipt names no account until it is signed. */
const stored = recordList<AgentReceipt>({
  key: agentKeys.receipts,
  keep: 200,
  idOf: ({ id }) => id,
  isItem: isReceipt,
})

const listeners = new Set<() => void>()

/** Called after each change made by this page. Another tab's changes show at the next read. */
export function onReceiptsChange(listener: () => void): () => void {
  return listenTo(listeners, listener)
}

/** Newest first, with overdue proposals expired. */
export async function listReceipts(): Promise<Receipts> {
  const receipts = await stored.read()
  if (!receipts.some(isOverdue)) return receipts
  await stored.change(withExpiry)
  return stored.read()
}

/** One atomic step on the current list. `change` returns nothing to leave it as it is, and then nobody is notified. */
export async function changeReceipts(change: (receipts: Receipts) => Receipts | undefined): Promise<void> {
  let changed: Receipts | undefined
  await stored.change((all) => {
    const current = withExpiry(all)
    changed = change(current)
    return changed ?? current
  })
  if (changed) for (const listener of listeners) attempt(listener)
}

export const markAnchored = (id: string, anchor: ReceiptAnchor): Promise<void> =>
  changeReceipts((receipts) =>
    receipts.map((receipt) => (receipt.id === id ? { ...receipt, anchor } : receipt)),
  )

export const deleteReceipt = (id: string): Promise<void> =>
  changeReceipts((receipts) => receipts.filter((receipt) => receipt.id !== id))

export const clearReceipts = (): Promise<void> => changeReceipts(() => [])

function isOverdue({ decision, proposedAt }: AgentReceipt): boolean {
  return decision.status === 'proposed' && Date.now() - proposedAt > PROPOSAL_LIFE_MS
}

function withExpiry(receipts: Receipts): Receipts {
  return receipts.map((receipt) =>
    isOverdue(receipt)
      ? { ...receipt, decision: { status: 'expired', decidedAt: receipt.proposedAt + PROPOSAL_LIFE_MS } }
      : receipt,
  )
}
