import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'

import { useAccountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { tellIfUnsaved } from '#app/ui/tellIfUnsaved.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { useEngineT } from '#orders/engine/texts.ts'
import { ownerOf } from '#orders/rules/core/orderRule.ts'
import { needsPerson } from '#orders/rules/core/ruleState.ts'
import { listRules, onOrdersChange } from '#orders/rules/ruleStore.ts'

/** For what another tab notes. */
const REREAD_MS = 15_000

/** On home: the other accounts whose rules have hit, until their trade is made. */
export function HitsElsewhere({ account: open }: { account: WalletAccount }) {
  const t = useEngineT()
  const nameOf = useAccountName()
  const { accounts, setActiveAccount } = useWalletStore()
  const others = accounts.filter(({ id }) => id !== open.id)
  const { data = [], refetch } = useQuery({
    queryKey: ['order-rules', 'elsewhere', ...others.map(({ id }) => id)],
    queryFn: async () => {
      const lists = await Promise.all(others.map((account) => listRules(ownerOf(account))))
      return others.filter((_, at) => lists[at]?.some(needsPerson))
    },
    refetchInterval: REREAD_MS,
    networkMode: 'always',
    gcTime: 0,
    enabled: others.length > 0,
  })
  useEffect(() => onOrdersChange(() => void refetch()), [refetch])
  return data.map((account) => {
    const name = nameOf(account)
    return (
      <div key={account.id} data-notice={`${name} · ${t('elsewhere')}`} data-notice-tone="wait">
        <Rows>
          <Row
            icon="bell"
            name={name}
            note={t('elsewhere')}
            go={t('open')}
            onClick={() => void tellIfUnsaved(setActiveAccount(account.id))}
          />
        </Rows>
      </div>
    )
  })
}
