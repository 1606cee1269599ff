import type { Panels } from '#app/navigation/usePanels.ts'
import {
  isBackgroundServiceRunning,
  onBackgroundTick,
  updateBackgroundText,
} from '#app/session/platform/backgroundService.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { toast } from '#app/ui/toast.ts'
import { isPageCovered } from '#app/ui/useModalLock.ts'
import { isOpenPayment, isPaidBy, knownPayments, onPaymentEnded, readPayments } from '#chains/payments.ts'
import { attempt } from '#lib/attempt.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { readOldBalances } from '#portfolio/readOldBalances.ts'
import { setPriceLimits } from '#swap/core/priceLimit.ts'

import type { AskedTrade, OrdersHost } from './engine/ordersHost.ts'
import { engineT as t } from './engine/texts.ts'
import { EMPTY_REPORT, onTick, setOrdersEngine, startOrdersLoop, stopOrdersLoop } from './ordersLoop.ts'
import { openAskedTrade, promisedPrices, settleAskedTrades, tradeByHand } from './rules/askedTrade.ts'
import { isFinished, isForVault, needsPerson, type OrderRule, ownerOf } from './rules/core/orderRule.ts'
import { adoptSharedRules, listRules, onOrdersChange, pruneRules } from './rules/ruleStore.ts'
import { watchOtherAccounts } from './watchOtherAccounts.ts'

/** Watches the account's rules, by the page's timer and by the phone's background service. Returns the stop of both. */
export function runOrdersLoop({
  account,
  portfolio,
  panels,
}: Pick<OrdersHost, 'account' | 'portfolio'> & { panels: Pick<Panels, 'open'> }): () => void {
  const owner = ownerOf(account)
  let isOpen = true
  let openedAt = -Infinity
  const showRules = () => panels.open('orders', {})
  /** At once while nothing else is open, and only one of several that hit together. */
  const openTrade = ({ rule, action }: AskedTrade) => {
    openedAt = Date.now()
    // The queue outlives the account: another one must not get its proposal.
    if (!isOpen) return
    // Half of a holding is less once another rule has sold its half.
    openAskedTrade(rule, tradeByHand(rule, portfolio()) ?? action).catch(console.error)
  }
  /** Nothing else is open, nor about to open. */
  const isFree = () => !isPageCovered() && Date.now() - openedAt > OPENING_MS
  const settled = settleEarlierTrades(account).catch(console.error)
  const told = new Set<string>()
  /**
   * Tells once of what hit in an earlier visit, in another tab, or while nobody looked at this one. So it does after a
   * panel: another rule may have hit behind it, or a hurried press closed the trade that had just opened.
   */
  const remind = async (isToldAlready = false) => {
    await settled
    const waiting = (await listRules(owner)).filter(needsPerson)
    const news = waiting.map(askOf).filter((name) => !told.has(name))
    if (news.length === 0 || (await isSwapping(account))) return
    if (!isOpen || document.visibilityState === 'hidden' || !isFree()) return
    for (const name of news) told.add(name)
    if (isToldAlready) return
    toast(t('waiting', { count: waiting.length }), 'alert', 8000, { label: t('show'), run: showRules })
  }
  const host: OrdersHost = {
    account,
    portfolio,
    isOpen: () => isOpen,
    notify: (title, body, tone, trade) => {
      if (tone === 'positive') toast(`${title} — ${body}`, tone, 8000)
      // From here on the text stays on the rule: it would cover the panel that opens.
      else if (!trade) toast(title, tone, OFFER_MS, { label: t('show'), run: showRules })
      else if (trade.canWait || isWriting() || !isFree())
        toast(title, tone, OFFER_MS, {
          label: t('open'),
          run: () => void readOldBalances(queryClient).then(() => openTrade(trade)),
        })
      else {
        toast(title, tone, 8000)
        openTrade(trade)
      }
      tellOutside(title, body)
    },
  }
  const watchOthers = watchOtherAccounts(account, (title, body, tone) => {
    toast(title, tone, OFFER_MS)
    tellOutside(title, body)
  })
  setOrdersEngine(async () => {
    watchOthers().catch(console.error)
    // Whoever has no rule never downloads the engine.
    if ((await listRules(owner)).every(isFinished)) return EMPTY_REPORT
    const report = await (await import('./engine/ordersEngine.ts')).tickOrders(host)
    await remind(report.alerted > 0)
    return report
  })
  const stopSwaps = onPaymentEnded((payment) => {
    if (isPaidBy(payment, account)) settleAskedTrades(owner, [payment]).catch(console.error)
  })
  const keepPrices = () => {
    listRules(owner).then((rules) => isOpen && setPriceLimits(promisedPrices(rules)), console.error)
  }
  const stopChanges = onOrdersChange(keepPrices)
  keepPrices()
  remind().catch(console.error)
  const warnOfIdleVault = async () => {
    if (!(await listRules(owner)).some(isForVault)) return
    const { isVaultIdle } = await import('./autopilot/vault/isVaultIdle.ts')
    if ((await isVaultIdle({ account })) && isOpen)
      toast(t('vaultIdle'), 'alert', 8000, { label: t('show'), run: showRules })
  }
  warnOfIdleVault().catch(console.error)
  pruneRules(owner).catch(console.error)
  if (!account.evmAddress) adoptSharedRules(owner).catch(console.error)
  startOrdersLoop()
  const stopTicks = onBackgroundTick(onTick)
  return () => {
    isOpen = false
    stopOrdersLoop()
    setOrdersEngine(undefined)
    stopTicks()
    stopSwaps()
    stopChanges()
    setPriceLimits([])
  }
}

const askOf = ({ id, ask }: OrderRule) => `${id} ${ask?.at}`

async function settleEarlierTrades(account: WalletAccount): Promise<void> {
  const owner = ownerOf(account)
  if (!(await listRules(owner)).some(needsPerson)) return
  const own = (await readPayments()).filter((payment) => isPaidBy(payment, account))
  await settleAskedTrades(owner, own.toReversed())
}

/** What may be the trade of a rule is on its way. */
async function isSwapping(account: WalletAccount): Promise<boolean> {
  const since = Date.now() - ON_ITS_WAY_MS
  return (await knownPayments()).some(
    (payment) =>
      payment.use === 'swap' && payment.at > since && isOpenPayment(payment) && isPaidBy(payment, account),
  )
}

const ON_ITS_WAY_MS = 600_000
/** A panel that was asked for takes a moment to be there. */
const OPENING_MS = 5000
const OFFER_MS = 60_000

/** Text that isn't sent yet would be lost under another screen. */
function isWriting(): boolean {
  const fields = document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('textarea, input')
  return Array.from(fields).some(
    (field) => field === document.activeElement || (field.matches('textarea') && field.value !== ''),
  )
}

function tellOutside(title: string, body: string): void {
  if (document.visibilityState === 'visible') return
  // The Android app has no other notification than that of its background service.
  if (isBackgroundServiceRunning()) void updateBackgroundText(body ? `${title}. ${body}` : title)
  if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return
  const worker = attempt(() => navigator.serviceWorker)
  // Phones take one only from the service worker.
  if (!attempt(() => new Notification(title, { body })))
    void worker?.ready.then((ready) => ready.showNotification(title, { body })).catch(console.error)
}
