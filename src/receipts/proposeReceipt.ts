import { randomId } from '#lib/randomId.ts'

import { MANUAL_HASH } from './core/manualHash.ts'
import type { AgentReceipt, ReceiptMeta } from './core/receipt.ts'
import { receiptHash } from './core/receiptHash.ts'
import { changeReceipts } from './receiptStore.ts'
import { openSettleWindow } from './settleWindow.ts'

const MAX_PROMPT_LENGTH = 500

/** Opens a receipt at the end of the chain and gives its id. It brings the manual along: load it lazily. */
export async function proposeReceipt(
  { tool, args }: { tool: string; args: Readonly<Record<string, unknown>> },
  { provider, model, permissions, prompt }: ReceiptMeta,
): Promise<string> {
  const id = randomId()
  openSettleWindow(id)
  // Field by field: a caller may hand in its whole settings, which hold the API key.
  const { maxTradeUsd, disabledTools, privacyEnabled } = permissions
  const texts = Object.entries(args).filter(
    (arg): arg is [string, string] => typeof arg[1] === 'string' && arg[1] !== '',
  )
  await changeReceipts((receipts) => [
    {
      v: 1,
      id,
      proposedAt: Date.now(),
      ...nextLink(receipts),
      ...(prompt && { prompt: prompt.slice(0, MAX_PROMPT_LENGTH) }),
      agent: {
        provider,
        model,
        manualHash: MANUAL_HASH,
        permissions: { maxTradeUsd, disabledTools, privacyEnabled },
      },
      action: { tool, args: Object.fromEntries(texts) },
      decision: { status: 'proposed' },
    },
    ...receipts,
  ])
  return id
}

function nextLink(receipts: readonly AgentReceipt[]): { nonce: number; prev: string | null } {
  const highest = Math.max(0, ...receipts.map(({ nonce = 0 }) => nonce))
  const last = receipts.find(({ nonce }) => nonce === highest)
  return { nonce: highest + 1, prev: last ? receiptHash(last) : null }
}
