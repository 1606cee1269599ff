import { useEffect } from 'react'

import type { Action } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { transactionPage } from '#chains/transactionPage.ts'

interface ActionEndingProps {
  action: Pick<Action<{ readonly hash?: string | undefined }>, 'ending' | 'problem' | 'reset'>
  chainId?: string
  doneText: string
  doneForMs: number
}

export function ActionEnding({
  action: { ending, problem, reset },
  chainId = 'monad',
  doneText,
  doneForMs,
}: ActionEndingProps) {
  // One that broke its terms has a problem, too.
  const isDone = ending?.is === 'done' && !problem
  const forget = useLatestCallback(reset)
  useEffect(() => {
    if (!isDone) return undefined
    const timer = setTimeout(forget, doneForMs)
    return () => clearTimeout(timer)
  }, [isDone, forget, doneForMs])

  if (!isDone && !problem) return null
  const hash = ending?.is === 'done' ? ending.result.hash : ending && 'hash' in ending && ending.hash
  return (
    <Notice tone={isDone ? 'good' : ending?.is === 'unsure' ? 'wait' : 'bad'}>
      {isDone ? doneText : problem}{' '}
      {hash && <ReceiptLink hash={hash} href={transactionPage(chainId, hash)} />}
    </Notice>
  )
}
