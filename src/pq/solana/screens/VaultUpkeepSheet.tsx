import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { PqNewness } from '#pq/screens/PqNewness.tsx'
import { useRereadingFlow } from '#pq/screens/useRereadingFlow.ts'
import { cleanupPqSolana } from '#pq/solana/cleanupPqSolana.ts'
import { rotatePqSolana } from '#pq/solana/rotatePqSolana.ts'
import { useVaultT } from '#pq/solana/texts.ts'
import { usePqT } from '#pq/texts.ts'

import { vaultFacts } from './vaultFacts.tsx'
import type { VaultTaskProps } from './VaultTask.ts'

/** Replaces the everyday key, or takes back what broken-off uploads hold. Neither moves money out of the vault. */
export function VaultUpkeepSheet({
  what,
  view,
  vault,
  understood,
  setUnderstood,
  onClose,
}: VaultTaskProps & { what: 'replace' | 'cleanup' }) {
  const t = useVaultT()
  const pq = usePqT()
  const isReplacing = what === 'replace'
  const say = (part: 'title' | 'text' | 'button' | 'done') =>
    isReplacing ? pq(`replace.${part}`) : t(`cleanup.${part}`)
  const flow = useRereadingFlow<{ slots: readonly number[] }>(view.refresh, {
    atOnce: true,
    plan: async () => ({ slots: vault.heldSlots }),
    act: (plan, onProgress) => {
      const request = { account: view.account, keyring, intent: plan, onProgress }
      return isReplacing ? rotatePqSolana(request) : cleanupPqSolana(request, plan.slots)
    },
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title: say('title'), button: say('button') }}
      review={() => ({
        title: say('title'),
        text: say('text'),
        children: isReplacing && <PqNewness understood={understood} setUnderstood={setUnderstood} />,
        facts: vaultFacts(view),
        missing: !isReplacing || understood ? undefined : pq('missingUnderstand'),
        button: say('button'),
        doing: pq('signing'),
      })}
      done={() => ({ title: say('done') })}
      receiptUrl={(hash) => transactionPage(view.chain.id, hash)}
    />
  )
}
