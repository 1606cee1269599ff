import { useState } from 'react'

import type { Trouble } from '#app/ui/flow/flow.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import type { SendPrefill } from '#app/session/sendRequest.ts'
import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { pqHotKeyExhausted } from '#pq/core/pqGas.ts'
import { pqT, usePqT } from '#pq/texts.ts'

import { PqHome, type PqTaskName } from './PqHome.tsx'
import { PqNftSheet } from './PqNftSheet.tsx'
import { PqSendSheet } from './PqSendSheet.tsx'
import { PqSwapSheet } from './PqSwapSheet.tsx'
import { PqUnopened } from './PqUnopened.tsx'
import { PqUpkeepSheet } from './PqUpkeepSheet.tsx'
import { coinSum } from './sums.ts'
import { useHasOpened } from './useHasOpened.ts'
import { type PqAccountView, usePqAccount } from './usePqAccount.ts'

interface PqPanelProps {
  account: WalletAccount
  portfolio: Portfolio | undefined
  onClose: () => void
}

export const PQAccountPanel = ({ initial, ...props }: PanelProps<'pqsend'> & PqPanelProps) => (
  <PqPanel {...props} net="monad" prefill={initial} />
)

export const PQEthereumPanel = (props: PqPanelProps) => <PqPanel {...props} net="ethereum" />

function PqPanel({
  net,
  account,
  portfolio,
  prefill = {},
  onClose,
}: PqPanelProps & { net: PqNetwork; prefill?: SendPrefill | undefined }) {
  const t = usePqT()
  const view = usePqAccount(account, net)
  const [task, setTask] = useState<PqTaskName | undefined>(
    Object.values(prefill).some(Boolean) ? 'send' : undefined,
  )
  const [understood, setUnderstood] = useState(false)
  const { state } = view
  const blocker = whyNothing(view)
  const hasOpened = useHasOpened(state !== undefined && !blocker)
  if (!state || !hasOpened)
    return <PqUnopened title={t('title', view.coin)} view={view} blocker={blocker} onClose={onClose} />
  const props = {
    view,
    state,
    portfolio,
    understood,
    setUnderstood,
    blocked: blocker ? { why: blocker } : whyNoPayment(view),
    onClose: () => setTask(undefined),
  }
  if (task === 'send') return <PqSendSheet {...props} prefill={prefill} />
  if (task === 'swap') return <PqSwapSheet {...props} />
  if (task === 'nft') return <PqNftSheet {...props} />
  return (
    <>
      <PqHome view={view} state={state} portfolio={portfolio} onTask={setTask} onClose={onClose} />
      {task && <PqUpkeepSheet {...props} what={task} />}
    </>
  )
}

/** Why the account can't be shown at all. */
function whyNothing({ account, chain, state, problem }: PqAccountView): string | undefined {
  if (account.kind !== 'hd') return pqT('imported')
  if (!PQ_CONTRACTS || state?.contractsLive === false) return pqT('notLive', { network: chain.name })
  return problem ? humanizeError(problem) : undefined
}

/** Why nothing can be sent from it now. */
function whyNoPayment({ state, fees, payerRaw, chain }: PqAccountView): Trouble | undefined {
  if (state && pqHotKeyExhausted(state)) return { why: pqT('keySpent') }
  if (fees && payerRaw !== undefined && payerRaw < fees.payer)
    return {
      why: pqT('payerLow', { amount: coinSum(fees.payer, chain), network: chain.name }),
      feeOn: { network: chain.id, missing: fees.payer - payerRaw },
    }
  if (state && fees && state.balance + state.deposit < fees.limit)
    return { why: pqT('noFeeCoin', { amount: coinSum(fees.limit, chain) }) }
  return undefined
}
