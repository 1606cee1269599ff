/*
 * Shows on home one notice per account that has rules waiting for a person. A query reads the
 * rules of each account in the wallet store and keeps those that need one; it runs again on an
 * interval and whenever the rule store reports a change. The notice of the open account leads to
 * the orders panel, while one of another account makes that account active.
 */
import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'

import { usePanels } from '#app/navigation/usePanels.ts'
import { useAccountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { tellIfUnsaved } from '#app/ui/tellIfUnsaved.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { useEngineT } from '#orders/engine/texts.ts'
import { isDue, ownerOf } from '#orders/rules/core/orderRule.ts'
import { needsPerson } from '#orders/rules/core/ruleState.ts'
import { hitTitle } from '#orders/rules/describeRule.ts'
import { listRules, onOrdersChange } from '#orders/rules/ruleStore.ts'

/** For what another tab notes. */
const REREAD_MS = 15_000

/** On home: whose rules have hit, until their trade is made. */
export function WaitingHits({ account: open }: { account: WalletAccount }) {
  const t = useEngineT()
  const nameOf = useAccountName()
  const panels = usePanels()
  const { accounts, setActiveAccount } = useWalletStore()
  const { data = [], refetch } = useQuery({
    queryKey: ['order-rules', 'waiting', ...accounts.map(({ id }) => id)],
    queryFn: async () => {
      // The lists come back in the order of `accounts`, so the index `at` pairs each list with its
      // account.
      const lists = await Promise.all(accounts.map((account) => listRules(ownerOf(account))))
      return accounts.map((account, at) => ({ account, rules: lists[at]?.filter(needsPerson) ?? [] }))
    },
    refetchInterval: REREAD_MS,
    networkMode: 'always',
    gcTime: 0,
  })
  // What `onOrdersChange` returns becomes the effect's cleanup, so the subscription ends with the
  // component.
  useEffect(() => onOrdersChange(() => void refetch()), [refetch])
  return data.map(({ account, rules: [first, ...more] }) => {
    // An account without a waiting rule gets no notice.
    if (!first) return undefined
    const isHere = account.id === open.id
    // Only a single due buy is named by its title. With one more rule waiting, the open account
    // shows a count of 2 instead.
    const due = isDue(first) && more.length === 0 ? hitTitle(first) : undefined
    const [name, note] = isHere
      ? [due ?? t('waiting', { count: more.length + 1 }), t('toTrade')]
      : [nameOf(account), due ?? t('elsewhere')]
    return (
      <div key={account.id} data-notice={`${name} · ${note}`} data-notice-tone="wait">
        <Rows>
          <Row
            icon="bell"
            name={name}
            note={note}
            go={isHere ? t('show') : t('open')}
            onClick={() =>
              isHere ? panels.open('orders', {}) : void tellIfUnsaved(setActiveAccount(account.id))
            }
          />
        </Rows>
      </div>
    )
  })
}
