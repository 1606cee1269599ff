import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { rotatePqHotKey } from '#pq/account/rotatePqHotKey.ts'
import { withdrawPqGasDeposit } from '#pq/account/withdrawPqGasDeposit.ts'

import { feeFacts } from './feeFacts.tsx'
import { PqReviewNotes } from './PqReviewNotes.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { usePqT } from './texts.ts'
import { usePqFlow } from './usePqFlow.ts'

/** What keeps the account in order, and moves no money out of it. */
const UPKEEP = { replace: rotatePqHotKey, deposit: withdrawPqGasDeposit } as const

/** Replaces the everyday key, or takes back what the entry point keeps for fees. */
export function PqUpkeepSheet({
  what,
  view,
  understood,
  setUnderstood,
  onClose,
}: PqTaskProps & { what: keyof typeof UPKEEP }) {
  const t = usePqT()
  const { chain } = view
  const flow = usePqFlow<{ what: keyof typeof UPKEEP }>(view, {
    atOnce: true,
    plan: async () => ({ what }),
    send: (_, request) => UPKEEP[what](request),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title: t(`${what}.title`), button: t(`${what}.button`) }}
      review={() => ({
        title: t(`${what}.title`),
        text: t(`${what}.text`),
        children: <PqReviewNotes view={view} understood={understood} setUnderstood={setUnderstood} />,
        facts: feeFacts(view),
        missing: understood ? undefined : t('missingUnderstand'),
        button: t(`${what}.button`),
        doing: t('signing'),
      })}
      done={() => ({ title: t(`${what}.done`) })}
      receiptUrl={(hash) => `${chain.explorer}/tx/${hash}`}
    />
  )
}
