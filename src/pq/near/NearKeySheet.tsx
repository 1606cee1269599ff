/*
 * Leads the user through a change of a NEAR account's keys: plan, review, action, result. The flow
 * makes the plan from the task, the review turns that plan into points to agree to, and the same
 * plan is then handed to changeNearKeys. What comes back decides whether the closing text mentions
 * anything still open. The texts follow the kind of task, with a removal being the one task given
 * as an object.
 */
import { useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { nearFeeFact } from '#chains/near/nearFeeFact.tsx'
import { nearExplorerTx } from '#chains/near/nearTxStatus.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { useRereadingFlow } from '#pq/screens/useRereadingFlow.ts'

import {
  changeNearKeys,
  type NearKeyPlan,
  type KeyFlowResult,
  type NearKeyTask,
  planNearKeyChange,
} from './changeNearKeys.ts'
import { shortNearKey } from './shortNearKey.ts'
import { nearKeysT, useNearKeysT } from './texts.ts'

export function NearKeySheet({
  account,
  task,
  onEnd,
  onClose,
}: {
  account: WalletAccount
  task: NearKeyTask
  /** Also after a failure: some of it may have gone through. */
  onEnd: () => void
  onClose: () => void
}) {
  const t = useNearKeysT()
  // Starts unticked whenever the sheet is mounted, and the review reports something missing until
  // it is ticked.
  const [understood, setUnderstood] = useState(false)
  const payer = { account, keyring }
  // A removal carries its key in an object, so it needs a name of its own to pick texts by.
  const name = typeof task === 'object' ? 'remove' : task
  const title = t(name === 'back' ? 'turnBack' : `confirm.${name}`)
  const flow = useRereadingFlow<NearKeyPlan, KeyFlowResult>(onEnd, {
    atOnce: true,
    plan: () => planNearKeyChange(payer, task),
    act: (plan, onProgress) => changeNearKeys(payer, plan, { onProgress }),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title, button: t('button') }}
      review={(plan) => ({
        title,
        children: (
          <WarningBox agree={{ text: t('understand'), checked: understood, onChange: setUnderstood }}>
            <ul className="z-points">
              {pointsOf(plan).map((point) => (
                <li key={point}>{point}</li>
              ))}
            </ul>
          </WarningBox>
        ),
        facts: nearFeeFact(plan.feeYocto),
        missing: understood ? undefined : t('missingUnderstand'),
        button: t(name === 'remove' ? 'button.remove' : 'button'),
        doing: t('doing'),
      })}
      done={(changed) => ({ title: t(`done.${name}`), text: summaryOf(name, changed) })}
      receiptUrl={nearExplorerTx}
    />
  )
}

function pointsOf({ task, status: { mode } }: NearKeyPlan): string[] {
  // Called from within the review callback, where a hook such as useNearKeysT has no place.
  const t = nearKeysT
  if (typeof task === 'object') return [t('remove.key', { key: shortNearKey(task.remove) }), t('remove.who')]
  if (task === 'intents') return [t('intents.what'), t('intents.after')]
  if (task === 'back') return [t('back.works'), t('back.sites'), t('back.quantum')]
  // Only "safe" is left here. Its first point depends on the mode that the plan has read: "both"
  // means that the change is already halfway.
  return [
    t(mode === 'both' ? 'safe.halfway' : 'safe.add'),
    t('safe.same'),
    t('safe.phrase'),
    t('safe.sites'),
    t('safe.fees'),
    t('safe.back'),
  ]
}

/** What is still open after the change, if anything is. */
function summaryOf(
  name: 'safe' | 'back' | 'intents' | 'remove',
  { otherFullAccess: others, intents }: KeyFlowResult,
): string | undefined {
  const t = nearKeysT
  // Only "safe" reports on other keys. A count of 0 says nothing, 1 and 3 take the singular and
  // the plural, and a missing count is treated as 1 in the test so that it reaches "unread"
  // instead of passing for none.
  const keys =
    name !== 'safe' || !(others ?? 1)
      ? undefined
      : others == null
        ? t('sum.unread')
        : t(others === 1 ? 'sum.one' : 'sum.other', { n: others })
  const atIntents =
    intents && (intents.is === 'unknown' ? t('sum.intentsUnknown') : t('sum.intentsFailed', intents))
  // An empty text becomes undefined, so the result shows no summary.
  return joinSentences(keys, atIntents) || undefined
}
