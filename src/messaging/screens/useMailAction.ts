import { humanizeError } from '#app/i18n/humanizeError.ts'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'

export const tellFailure = (error: unknown): void => toast(humanizeError(error), 'alert', 6000)

/** For how a try to post has ended. */
export function tellRefusal(error: unknown): void {
  if (error) tellFailure(error)
}

/** One action at a time; its failure is a toast. */
export function useMailAction(): { busy: boolean; run: (action: () => Promise<unknown>) => void } {
  const { busy, run } = useRun<unknown>({ onError: tellFailure })
  return { busy, run: (action) => void run(action) }
}
