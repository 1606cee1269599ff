import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { activeChain } from '#chains/activeChain.ts'
import { revokeGaslessDelegation } from '#chains/sponsor/delegation.ts'
import { transactionPage } from '#core/chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Done } from '#lib/outcome.ts'

import { useGaslessT } from './gaslessTexts.ts'

export function GaslessUndoSheet({ account, onClose }: { account: WalletAccount; onClose: () => void }) {
  const t = useGaslessT()
  const flow = useFlow<object, Done>({
    atOnce: true,
    plan: async () => ({}),
    act: (intent, onProgress) =>
      revokeGaslessDelegation({ chain: activeChain('monad'), account, keyring, intent, onProgress }),
  })
  const words = { title: t('sec.gasless'), button: t('gasless.undoNow') }
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={words}
      review={() => ({ ...words, text: t('gasless.confirm'), facts: {}, doing: t('gasless.undoing') })}
      done={() => ({ title: t('gasless.sent') })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
