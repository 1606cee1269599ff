// None of these rejects: the money has moved either way, and a receipt that stays open expires by itself.

import type { AgentReceipt, ReceiptExecution } from './core/receipt.ts'
import { RECEIPT_GROUPS, type ReceiptGroup } from './core/receiptGroups.ts'
import { changeReceipts } from './receiptStore.ts'
import { isInSettleWindow } from './settleWindow.ts'

type Decision = Omit<AgentReceipt['decision'], 'decidedAt'>
type Choice = (open: readonly AgentReceipt[]) => AgentReceipt | undefined

/**
 * Approves the group's newest open proposal. An action that is found finished only later says when it began: it can't
 * have carried out a proposal made after that.
 */
export function settleReceipt(
  group: ReceiptGroup,
  execution: ReceiptExecution,
  begunAtMs = Infinity,
): Promise<string | null> {
  const newest: Choice = (open) =>
    open
      .filter(
        (receipt) =>
          RECEIPT_GROUPS[group].includes(receipt.action.tool) && isInSettleWindow(receipt, begunAtMs),
      )
      .toSorted((a, b) => b.proposedAt - a.proposedAt)[0]
  return decide(newest, { status: 'approved' }, execution)
}

/** The endings in which money has moved or may have, and what the summary then adds. */
const ENDING_NOTES = new Map([
  ['done', ''],
  ['unsure', ' (unconfirmed)'],
  ['partial', ' (stopped part-way)'],
])

/** By how `action` ends. A payment that may have landed was approved too: it must never be signed as declined. */
export function settleAfter<Ending extends { readonly is: string; readonly hash?: string | undefined }>(
  group: ReceiptGroup,
  action: Promise<Ending>,
  describe: (hash: string) => Omit<ReceiptExecution, 'hash'>,
): Promise<Ending> {
  const begunAtMs = Date.now()
  const settle = async ({ is, hash }: Ending) => {
    const note = ENDING_NOTES.get(is)
    if (!hash || note === undefined) return
    const execution = describe(hash)
    await settleReceipt(group, { ...execution, hash, summary: execution.summary + note }, begunAtMs)
  }
  void holdDeclines(action.then(settle))
  return action
}

const holds = new Set<Promise<unknown>>()

/** A panel can be closed while its payment is on its way: declines wait until `work` has had its say. */
export function holdDeclines<Result>(work: Promise<Result>): Promise<Result> {
  const hold: Promise<unknown> = Promise.allSettled([work]).then(() => holds.delete(hold))
  holds.add(hold)
  return work
}

export async function settleAutotradeReceipt(id: string, execution: ReceiptExecution): Promise<void> {
  await decide(withId(id), { status: 'approved' }, execution)
}

export async function settlePolicyReceipt(
  id: string,
  execution: ReceiptExecution,
  policySigner: string,
): Promise<void> {
  await decide(withId(id), { status: 'policy', policySigner }, execution)
}

export async function declineReceipt(id: string): Promise<void> {
  while (holds.size > 0) await Promise.all(holds)
  await decide(withId(id), { status: 'declined' })
}

function withId(id: string): Choice {
  return (open) => open.find((receipt) => receipt.id === id)
}

async function decide(
  choose: Choice,
  decision: Decision,
  execution?: ReceiptExecution,
): Promise<string | null> {
  let chosen: AgentReceipt | undefined
  try {
    await changeReceipts((receipts) => {
      chosen = choose(receipts.filter((receipt) => receipt.decision.status === 'proposed'))
      if (!chosen) return undefined
      const now = Date.now()
      return receipts.with(receipts.indexOf(chosen), {
        ...chosen,
        decision: { ...decision, decidedAt: now },
        ...(execution && { execution: { ...execution, recordedAt: now } }),
      })
    })
    return chosen?.id ?? null
  } catch (error) {
    console.error(error)
    return null
  }
}
