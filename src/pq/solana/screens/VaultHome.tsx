import { PqOverview } from '#pq/screens/PqOverview.tsx'
import { replaceWay } from '#pq/screens/replaceWay.ts'
import { PQ_SOL_PAYER_NEED_LAMPORTS } from '#pq/solana/loadPqSolanaVault.ts'
import { useVaultT } from '#pq/solana/texts.ts'

import type { VaultTaskProps } from './VaultTask.ts'

export type VaultTaskName = 'send' | 'swap' | 'replace' | 'cleanup'

export function VaultHome({
  vault: { info, state, vaultLamports, payerLamports, heldSlots },
  ...page
}: Pick<VaultTaskProps, 'view' | 'vault' | 'portfolio' | 'onClose'> & {
  onTask: (task: VaultTaskName) => void
}) {
  const t = useVaultT()
  return (
    <PqOverview
      {...page}
      words={{
        title: t('title'),
        address: t('address'),
        addressNote: t('addressNote'),
        tokens: t('tokens'),
        payerNote: t('mainNote'),
      }}
      holds={{
        address: info.vault,
        raw: vaultLamports,
        payerRaw: payerLamports,
        payerNeed: PQ_SOL_PAYER_NEED_LAMPORTS,
        hotKey: state,
      }}
      ways={[
        replaceWay(state),
        heldSlots.length > 0 && {
          task: 'cleanup',
          icon: 'withdraw',
          name: t('cleanup.row'),
          note: t('cleanup.note'),
        },
      ]}
    />
  )
}
