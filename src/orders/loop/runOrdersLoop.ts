import { onBackgroundTick } from '#app/session/platform/backgroundService.ts'
import { currentToasts, dropToast } from '#app/ui/toast.ts'
import type { OrdersHost } from '#orders/engine/ordersHost.ts'
import { ownerOf } from '#orders/rules/core/orderRule.ts'
import { isFinished } from '#orders/rules/core/ruleState.ts'
import { listRules, pruneRules } from '#orders/rules/ruleStore.ts'

import { followOwnTrades } from './followOwnTrades.ts'
import { hitTeller, type TellerHost } from './hitTeller.ts'
import { EMPTY_REPORT, onTick, setOrdersEngine, startOrdersLoop, stopOrdersLoop } from './ordersLoop.ts'
import { warnOfIdleVault } from './warnOfIdleVault.ts'
import { watchOtherAccounts } from './watchOtherAccounts.ts'

/** By the page's timer and by the phone's background service. Returns the stop of both. */
export function runOrdersLoop({ account, portfolio, panels }: Omit<TellerHost, 'isOpen'>): () => void {
  const owner = ownerOf(account)
  let open = true
  const isOpen = () => open
  const trades = followOwnTrades(account)
  const { notify, remind } = hitTeller({ account, portfolio, panels, isOpen })
  const host: OrdersHost = { account, portfolio, isOpen, notify }
  setOrdersEngine(async () => {
    watchOtherAccounts(host).catch(console.error)
    // Whoever has no rule never downloads the engine.
    if ((await listRules(owner)).every(isFinished)) return EMPTY_REPORT
    await trades.settled
    const report = await (await import('#orders/engine/ordersEngine.ts')).tickOrders(host)
    await remind()
    return report
  })
  warnOfIdleVault({ account, panels, isOpen }).catch(console.error)
  pruneRules(owner).catch(console.error)
  startOrdersLoop()
  const stopTicks = onBackgroundTick(onTick)
  return () => {
    open = false
    stopOrdersLoop()
    setOrdersEngine(undefined)
    stopTicks()
    trades.stop()
    // What a toast offers belongs to this account.
    for (const { id, act } of currentToasts()) if (act) dropToast(id)
  }
}
