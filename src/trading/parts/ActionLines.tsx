/*
 * Shows an action's status, closing sentence and problem, each as its own notice.
 */
import type { Action } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'

type Said = Pick<Action<unknown>, 'status' | 'problem'> & {
  said?: string | undefined
  ending: { is: string } | undefined
}

/**
 * The status element stays mounted while empty, so screen readers can announce what appears in it.
 * An unsure ending gets the waiting tone, as it may yet succeed.
 */
export function ActionLines({ action: { status, said, problem, ending } }: { action: Said }) {
  return (
    <div role="status" className={(status ?? said ?? problem) ? undefined : 'z-unseen'}>
      {status && <Notice tone="wait">{status}</Notice>}
      {said && <Notice tone="good">{said}</Notice>}
      {problem && <Notice tone={ending?.is === 'unsure' ? 'wait' : 'bad'}>{problem}</Notice>}
    </div>
  )
}
