import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { draftPqRotation, rotatePqHotKey } from '#pq/account/rotatePqHotKey.ts'
import { draftPqWithdrawal, withdrawPqGasDeposit } from '#pq/account/withdrawPqGasDeposit.ts'
import type { PqFee } from '#pq/core/pqGas.ts'
import { usePqT } from '#pq/texts.ts'

import { feeFacts } from './feeFacts.tsx'
import { PqReviewNotes } from './PqReviewNotes.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { usePqFlow } from './usePqFlow.ts'

/** What keeps the account in order, and moves no money out of it. */
const SEND = { replace: rotatePqHotKey, deposit: withdrawPqGasDeposit } as const

/** Replaces the everyday key, or takes back what the entry point keeps for fees. */
export function PqUpkeepSheet({
  what,
  view,
  understood,
  setUnderstood,
  onClose,
}: PqTaskProps & { what: keyof typeof SEND }) {
  const t = usePqT()
  const { chain, account } = view
  const draft = what === 'replace' ? draftPqRotation({ account, keyring }) : draftPqWithdrawal
  const flow = usePqFlow<{ fee: PqFee }>(view, {
    atOnce: true,
    plan: async () => ({ fee: await view.quote(draft) }),
    send: (_, request) => SEND[what](request),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title: t(`${what}.title`), button: t(`${what}.button`) }}
      review={({ fee }) => ({
        title: t(`${what}.title`),
        text: t(`${what}.text`),
        children: (
          <PqReviewNotes view={view} fee={fee} understood={understood} setUnderstood={setUnderstood} />
        ),
        facts: feeFacts(view, fee),
        missing: understood ? undefined : t('missingUnderstand'),
        button: t(`${what}.button`),
        doing: t('signing'),
      })}
      done={() => ({ title: t(`${what}.done`) })}
      receiptUrl={(hash) => transactionPage(chain.id, hash)}
    />
  )
}
