import type { Panels } from '#app/navigation/usePanels.ts'
import { isSheetBusy } from '#app/session/useBusyClose.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { toast } from '#app/ui/toast.ts'
import { isPageCovered } from '#app/ui/useModalLock.ts'
import { isOpenPayment, isPaidBy, knownPayments } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hit, OrdersHost } from '#orders/engine/ordersHost.ts'
import { engineT as t } from '#orders/engine/texts.ts'
import { openAskedTrade } from '#orders/rules/openAskedTrade.ts'
import { isDue, type OrderRule, ownerOf } from '#orders/rules/core/orderRule.ts'
import { askOf, needsPerson } from '#orders/rules/core/ruleState.ts'
import { listRules } from '#orders/rules/ruleStore.ts'
import { readOldBalances } from '#portfolio/readOldBalances.ts'

import { tellOutside } from './tellOutside.ts'
import { toastHit } from './toastHit.ts'

/** A panel that was asked for takes a moment to be there. */
const OPENING_MS = 5000
const ON_ITS_WAY_MS = 600_000

export interface TellerHost extends Pick<OrdersHost, 'account' | 'portfolio' | 'isOpen'> {
  panels: Pick<Panels, 'open'>
}

/** Tells of what a pass found, and opens its trade where that takes the screen from nobody. */
export function hitTeller({ account, portfolio, panels, isOpen }: TellerHost) {
  let openedAt = -Infinity
  const told = new Set<string>()
  const show = { label: t('show'), run: () => panels.open('orders', {}) }
  /** Nothing else is open, nor about to open. */
  const isFree = () => !isPageCovered() && Date.now() - openedAt > OPENING_MS
  const openTrade = async ({ rule }: Hit) => {
    openedAt = Date.now()
    // After a change of account the proposal would be the other one's. What has become of a rule, the panel shows.
    if (isOpen() && !(await openAskedTrade(rule, portfolio()))) show.run()
  }

  const notify: OrdersHost['notify'] = (title, body, tone, hit) => {
    tellOutside(title, body)
    if (tone === 'positive') return toast(`${title} — ${body}`, tone, 8000)
    // At once while nothing else is open, and only one of several that hit together.
    if (hit?.action && !hit.canWait && !isWriting() && isFree())
      return void openTrade(hit).catch(console.error)
    // From here on the text stays on the rule: it would cover the panel that opens.
    const open = {
      label: t('open'),
      run: () =>
        void readOldBalances(queryClient)
          .then(() => hit && openTrade(hit))
          .catch(console.error),
    }
    // Opening anything would close the sheet of a payment that is under way.
    toastHit(title, tone, hit, isSheetBusy() ? undefined : hit?.action ? open : show)
    if (hit && isFree()) told.add(nameOf(hit.rule))
  }

  /**
   * Tells once of what hit in an earlier visit, in another tab or behind a panel, where a hurried press may
   * have closed the trade that had just opened.
   */
  const remind = async () => {
    const waiting = (await listRules(ownerOf(account))).filter(needsPerson)
    const news = waiting
      .filter((rule) => !isDue(rule))
      .map(nameOf)
      .filter((name) => !told.has(name))
    if (news.length === 0 || (await isSwapping(account))) return
    if (!isOpen() || document.visibilityState === 'hidden' || !isFree()) return
    for (const name of news) told.add(name)
    toast(t('waiting', { count: waiting.length }), 'alert', 8000, show)
  }
  return { notify, remind }
}

/** A trade that was opened or made in part since then is news. */
const nameOf = (rule: OrderRule) => rule.id + JSON.stringify(askOf(rule))

/** What may be the trade of a rule is on its way. */
async function isSwapping(account: WalletAccount): Promise<boolean> {
  const since = Date.now() - ON_ITS_WAY_MS
  return (await knownPayments()).some(
    (payment) =>
      payment.use === 'swap' && payment.at > since && isOpenPayment(payment) && isPaidBy(payment, account),
  )
}

/** Text that isn't sent yet would be lost under another screen. */
function isWriting(): boolean {
  const fields = document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('textarea, input')
  return Array.from(fields).some(
    (field) => field === document.activeElement || (field.matches('textarea') && field.value !== ''),
  )
}
