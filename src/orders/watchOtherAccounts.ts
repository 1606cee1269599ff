import { accountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { OrdersHost } from './engine/ordersHost.ts'
import { engineT as t } from './engine/texts.ts'
import { ownerOf } from './rules/core/orderRule.ts'
import { listRules } from './rules/ruleStore.ts'

/**
 * Looks at the rules of the accounts that aren't open. What hits is told once, and trades or asks when its account is
 * opened.
 */
export function watchOtherAccounts(open: WalletAccount, notify: OrdersHost['notify']): () => Promise<void> {
  const told = new Set<string>()
  return async () => {
    for (const account of useWalletStore.getState().accounts) {
      const owner = ownerOf(account)
      if (owner === ownerOf(open)) continue
      if (!(await listRules(owner)).some(({ status }) => status === 'armed')) continue
      const { tickOrders } = await import('./engine/ordersEngine.ts')
      const { evaluated, fired } = await tickOrders({
        account,
        portfolio: () => undefined,
        isOpen: () => false,
        notify: (title, body, tone) => notify(title, body, tone),
      })
      // Another tab was looking at them.
      if (evaluated === 0) continue
      if (fired === 0) told.delete(owner)
      else if (!told.has(owner)) {
        told.add(owner)
        notify(t('elsewhere', { name: accountName(account) }), '', 'alert')
      }
    }
  }
}
