import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { activeChain } from '#chains/activeChain.ts'
import { quoteGasFee } from '#chains/evm/quoteCallsFee.ts'
import { revokeGaslessDelegation, UNDO_GAS } from '#chains/sponsor/delegation.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Done } from '#lib/outcome.ts'
import { homeFeeFact } from '#portfolio/homeFeeFact.ts'

import { useGaslessT } from './gaslessTexts.ts'

export function GaslessUndoSheet({ account, onClose }: { account: WalletAccount; onClose: () => void }) {
  const t = useGaslessT()
  const flow = useFlow<{ fee: NetworkFee | undefined }, Done>({
    atOnce: true,
    plan: async () => ({ fee: await quoteGasFee(activeChain('monad'), UNDO_GAS) }),
    act: (intent, onProgress) =>
      revokeGaslessDelegation({
        chain: activeChain('monad'),
        account,
        keyring,
        intent,
        mostFee: intent.fee?.most,
        onProgress,
      }),
  })
  const words = { title: t('sec.gasless'), button: t('gasless.undoNow') }
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={words}
      review={({ fee }) => ({
        ...words,
        text: t('gasless.confirm'),
        facts: homeFeeFact(fee, 'monad'),
        doing: t('gasless.undoing'),
      })}
      done={() => ({ title: t('gasless.sent') })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
