import { isPaidBy, onPaymentEnded, readPayments } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { ownerOf } from '#orders/rules/core/orderRule.ts'
import { needsPerson } from '#orders/rules/core/ruleState.ts'
import { listRules, onOrdersChange } from '#orders/rules/ruleStore.ts'
import { promisedPrices, settleAskedTrades } from '#orders/rules/settleTrades.ts'
import { setPriceLimits } from '#swap/core/priceLimit.ts'

/** The account's own swaps settle the rules that asked for them, and are held to their prices. */
export function followOwnTrades(account: WalletAccount): { settled: Promise<void>; stop: () => void } {
  const owner = ownerOf(account)
  let isFollowing = true
  const keepPrices = () => {
    listRules(owner).then((rules) => isFollowing && setPriceLimits(promisedPrices(rules)), console.error)
  }
  keepPrices()
  const ends = [
    onOrdersChange(keepPrices),
    onPaymentEnded((payment) => {
      if (isPaidBy(payment, account)) settleAskedTrades(owner, [payment]).catch(console.error)
    }),
  ]
  return {
    settled: settleEarlier(account).catch(console.error),
    stop: () => {
      isFollowing = false
      for (const end of ends) end()
      setPriceLimits([])
    },
  }
}

/** What landed while the wallet was locked, or in another tab. */
async function settleEarlier(account: WalletAccount): Promise<void> {
  const owner = ownerOf(account)
  if (!(await listRules(owner)).some(needsPerson)) return
  const own = (await readPayments()).filter((payment) => isPaidBy(payment, account))
  await settleAskedTrades(owner, own.toReversed())
}
