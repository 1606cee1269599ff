import { onBackgroundTick } from '#app/session/platform/backgroundService.ts'
import { requestProposal } from '#app/session/proposalRequest.ts'
import { toast } from '#app/ui/toast.ts'
import { attempt } from '#lib/attempt.ts'

import type { OrdersHost } from './engine/ordersHost.ts'
import { EMPTY_REPORT, onTick, setOrdersEngine, startOrdersLoop, stopOrdersLoop } from './ordersLoop.ts'
import { isFinished } from './rules/core/orderRule.ts'
import { listRules, pruneRules } from './rules/ruleStore.ts'

/** Watches the account's rules, by the page's timer and by the phone's background service. Returns the stop of both. */
export function runOrdersLoop({ account, portfolio }: Pick<OrdersHost, 'account' | 'portfolio'>): () => void {
  let isOpen = true
  const host: OrdersHost = {
    account,
    portfolio,
    isOpen: () => isOpen,
    // The queue outlives the account: another one must not get its proposal.
    propose: (action) => isOpen && requestProposal(action, 'engine'),
    notify,
  }
  setOrdersEngine(async () => {
    // Whoever has no rule never downloads the engine.
    if ((await listRules(account.evmAddress)).every(isFinished)) return EMPTY_REPORT
    return (await import('./engine/ordersEngine.ts')).tickOrders(host)
  })
  pruneRules(account.evmAddress).catch(console.error)
  startOrdersLoop()
  const stopTicks = onBackgroundTick(onTick)
  return () => {
    isOpen = false
    stopOrdersLoop()
    setOrdersEngine(undefined)
    stopTicks()
  }
}

const notify: OrdersHost['notify'] = (title, body, tone) => {
  toast(`${title} — ${body}`, tone, 8000)
  if (document.visibilityState !== 'visible')
    attempt(() => Notification.permission === 'granted' && new Notification(title, { body }))
}
