import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'

import { SearchJob } from './SearchJob.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { usePqbtcT } from './texts.ts'
import { useSpendReview } from './useSpendReview.tsx'
import type { Vault } from './useVault.ts'
import type { VaultSpending } from './useVaultSpend.ts'
import { btcText, durationText } from './vaultWords.ts'
import { pqbtcExplorerTx } from '#pq/bitcoin/chain/pqbtcNetworks.ts'

export function SpendSheet({
  vault,
  spending: { flow, phase, stopSearch, isAsked },
  onClose,
}: {
  vault: Vault
  spending: VaultSpending
  onClose: () => void
}) {
  const t = usePqbtcT()
  const title = usePanelName()('pqbtc')
  const [isAgreed, setIsAgreed] = useState(false)
  const review = useSpendReview(vault, { isAgreed, setIsAgreed, isAsked })
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      // The form itself is a tab of the vault.
      form={{ title, button: '', children: null }}
      review={review}
      job={({ plan }) => <SearchJob vault={vault} plan={plan} phase={phase} onStop={stopSearch} />}
      done={({ hash, found }, { plan }) => {
        const key = vault.view?.keys.find(({ keyId }) => keyId === plan.keyId)
        const isConfirmed = key?.spendTxid === hash && key.spendConfirmed === true
        const amount = btcText(plan.outputs.find(({ role }) => role === 'pay')?.value ?? 0)
        const tries = formatAmount(found.tries)
        return {
          title: t(isConfirmed ? 'sent.confirmed' : 'sent.title', { amount }),
          text: isConfirmed ? undefined : t('sent.wait'),
          facts: {
            [t('sent.took')]:
              found.tries > 0 && t('sent.tookValue', { time: durationText(found.seconds), tries }),
          },
        }
      }}
      unsure={() => ({ title: t('sent.unsure'), text: t('sent.unsureText') })}
      receiptUrl={(hash) => pqbtcExplorerTx(vault.network, hash)}
    />
  )
}
