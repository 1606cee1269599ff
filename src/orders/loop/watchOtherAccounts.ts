import { accountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { OrdersHost } from '#orders/engine/ordersHost.ts'
import { ownerOf } from '#orders/rules/core/orderRule.ts'
import { isFinished } from '#orders/rules/core/ruleState.ts'
import { listRules } from '#orders/rules/ruleStore.ts'

import { tellOutside } from './tellOutside.ts'
import { toastHit } from './toastHit.ts'

/** Looks at the rules of the accounts that aren't open. What hits is noted, and trades or asks once its account is. */
export async function watchOtherAccounts({ account: open, isOpen }: OrdersHost): Promise<void> {
  for (const account of useWalletStore.getState().accounts) {
    const owner = ownerOf(account)
    if (owner === ownerOf(open) || (await listRules(owner)).every(isFinished)) continue
    const { tickOrders } = await import('#orders/engine/ordersEngine.ts')
    await tickOrders({
      account,
      portfolio: () => undefined,
      isOpen,
      isElsewhere: true,
      notify: (title, body, tone, hit) => {
        const text = `${accountName(account)} · ${title}`
        toastHit(text, tone, hit)
        tellOutside(text, body)
      },
    })
  }
}
