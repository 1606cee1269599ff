/*
 * Tells how a lending action stands: the running step while busy, then its problem, or nothing if
 * there is none.
 */
import type { Action } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { LEND_CHAIN } from '#config/deployment/lending.ts'

export function ActionNews({ action }: { action: Omit<Action<unknown>, 'run'> | undefined }) {
  if (action?.busy) {
    const step = action.job?.find(({ state }) => state === 'running')
    return (
      <div role="status">
        <Notice tone="wait">{step?.label ?? action.status}</Notice>
      </div>
    )
  }
  if (!action?.problem) return null
  const { ending, problem } = action
  // Only an unsure ending goes on to the waiting tone and a receipt link, since its transaction
  // may still land; the link needs a hash. Other problems are shown as failures.
  if (ending?.is !== 'unsure') return <Notice tone="bad">{problem}</Notice>
  return (
    <div role="status">
      <Notice tone="wait">
        {problem}{' '}
        {ending.hash && <ReceiptLink hash={ending.hash} href={transactionPage(LEND_CHAIN, ending.hash)} />}
      </Notice>
    </div>
  )
}
