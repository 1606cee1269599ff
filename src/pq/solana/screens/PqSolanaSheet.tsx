import { useState } from 'react'

import type { Trouble } from '#app/ui/flow/flow.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { PqUnopened } from '#pq/screens/PqUnopened.tsx'
import { coinSum } from '#pq/screens/sums.ts'
import { useHasOpened } from '#pq/screens/useHasOpened.ts'
import {
  PQ_SOL_PAYER_LEAST_LAMPORTS,
  PQ_SOL_PAYER_NEED_LAMPORTS,
  pqSolExhausted,
} from '#pq/solana/loadPqSolanaVault.ts'
import { useVaultT, vaultT } from '#pq/solana/texts.ts'
import { pqT } from '#pq/texts.ts'

import { type PqVaultScreen, usePqVault } from './usePqVault.ts'
import { VaultHome, type VaultTaskName } from './VaultHome.tsx'
import { VaultSendSheet } from './VaultSendSheet.tsx'
import { VaultSwapSheet } from './VaultSwapSheet.tsx'
import { VaultUpkeepSheet } from './VaultUpkeepSheet.tsx'

export function PqSolanaSheet({
  account,
  portfolio,
  onClose,
}: PanelProps<'pqsolana'> & { portfolio: Portfolio | undefined }) {
  const t = useVaultT()
  const view = usePqVault(account)
  const [task, setTask] = useState<VaultTaskName>()
  const [understood, setUnderstood] = useState(false)
  const { vault } = view
  const blocker = whyNothing(view)
  const hasOpened = useHasOpened(vault !== undefined && !blocker)
  if (!vault || !hasOpened)
    return <PqUnopened title={t('title')} view={view} blocker={blocker} onClose={onClose} />
  const props = {
    view,
    vault,
    portfolio,
    understood,
    setUnderstood,
    blocked: blocker ? { why: blocker } : whyNoPayment(view),
    onClose: () => setTask(undefined),
  }
  if (task === 'send') return <VaultSendSheet {...props} />
  if (task === 'swap') return <VaultSwapSheet {...props} />
  return (
    <>
      <VaultHome view={view} vault={vault} portfolio={portfolio} onTask={setTask} onClose={onClose} />
      {task && <VaultUpkeepSheet {...props} what={task} />}
    </>
  )
}

/** Why the vault can't be shown at all. */
function whyNothing({ account, vault, problem }: PqVaultScreen): string | undefined {
  if (account.kind !== 'hd') return pqT('imported')
  if (!PQ_VAULT_PROGRAM_ID || vault?.programLive === false) return vaultT('notLive')
  return problem ? humanizeError(problem) : undefined
}

/** Why nothing can be sent from it now. */
function whyNoPayment({ vault, chain }: PqVaultScreen): Trouble | undefined {
  if (pqSolExhausted(vault?.state)) return { why: pqT('keySpent') }
  if (vault && vault.payerLamports < PQ_SOL_PAYER_LEAST_LAMPORTS)
    return {
      why: vaultT('payerLow', { amount: coinSum(PQ_SOL_PAYER_NEED_LAMPORTS, chain) }),
      feeOn: { network: chain.id, missing: PQ_SOL_PAYER_NEED_LAMPORTS - vault.payerLamports },
    }
  return undefined
}
