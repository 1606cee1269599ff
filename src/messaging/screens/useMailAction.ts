import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'

import { mailT } from './texts.ts'

export const tellFailure = (error: unknown): void => toast(humanizeError(error), 'alert', 6000)

/** For how a try to post has ended. It says that the text is kept: written again, it would arrive twice. */
export function tellRefusal(error: unknown): void {
  if (error) toast(joinSentences(humanizeError(error), mailT('msg.waiting')), 'alert', 6000)
}

/** One action at a time; its failure is a toast. */
export function useMailAction(): { busy: boolean; run: (action: () => Promise<unknown>) => void } {
  const { busy, run } = useRun<unknown>({ onError: tellFailure })
  return { busy, run: (action) => void run(action) }
}
