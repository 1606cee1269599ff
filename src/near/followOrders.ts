import { intentsLedger } from '#intents/intentsLedger.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { bridgeLedger } from './bridgeIn/bridgeLedger.ts'

const ledgersOf = (account: WalletAccount) => [intentsLedger(account), bridgeLedger(account.evmAddress)]

/** Whether a service has this account's money. What is unpaid or long overdue matters only on the order's own screen. */
export async function hasPaidOrder(account: WalletAccount): Promise<boolean> {
  const open = await Promise.all(ledgersOf(account).map((ledger) => ledger.readOpen()))
  return open.flat().some(({ depositTx, depositOverdue }) => depositTx !== undefined && !depositOverdue)
}

/** Whoever has closed the order's screen learns on home that the money is there. */
export function followOrders({ account }: { account: WalletAccount }): () => void {
  const stops = ledgersOf(account).map((ledger) => ledger.follow())
  return () => stops.forEach((stop) => stop())
}
