import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { readKuruOrders } from '#trading/kuru/ledgers/kuruLedger.ts'
import { kuruMarginBalances } from '#trading/kuru/legacy/kuruReads.ts'

import { KuruV2Panel } from './current/KuruV2Panel.tsx'

const KuruV1Panel = lazyScreen(() => import('./legacy/KuruV1Panel.tsx').then((file) => file.KuruV1Panel))

/** Opens on the current order book, and points to the earlier one while anything of the account is left there. */
export function KuruPanel({ account, onClose, initialMarket, prefill }: PanelProps<'kuru'>) {
  const [legacy, setLegacy] = useState(false)
  // A proposal fills the ticket once, not again on the way back from the earlier book.
  const [wasAway, setWasAway] = useState(false)
  const { data: legacyHint = false } = useQuery({
    queryKey: ['kuruLegacyHint', account.evmAddress],
    queryFn: () => holdsLegacy(account.evmAddress),
    enabled: !legacy,
    gcTime: 0,
  })
  if (legacy) return <KuruV1Panel account={account} onClose={onClose} onSwitch={() => setLegacy(false)} />
  return (
    <KuruV2Panel
      account={account}
      onClose={onClose}
      initialMarket={initialMarket}
      prefill={wasAway ? undefined : prefill}
      legacyHint={legacyHint}
      onLegacy={() => {
        setLegacy(true)
        setWasAway(true)
      }}
    />
  )
}

async function holdsLegacy(owner: string): Promise<boolean> {
  const [orders, balances] = await Promise.all([
    readKuruOrders(owner).catch(() => []),
    kuruMarginBalances(owner).catch(() => []),
  ])
  return balances.length > 0 || orders.some(({ status }) => status === 'open')
}
