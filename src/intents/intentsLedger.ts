import { coinCame } from '#app/session/feeCoinRequest.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { type TrackedOrders, trackedOrders } from '#app/storage/trackedOrders.ts'
import { endPayout } from '#chains/payments.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import {
  type IntentsOrder,
  isDone,
  isIntentsOrder,
  orderId,
  type OrderProgress,
  withStatus,
} from './core/intentsOrder.ts'
import { intentStatus } from './intentStatus.ts'

export type IntentsLedger = TrackedOrders<IntentsOrder>

const LEDGER = (owner: string) => nearKeys.intentsOrders + owner.toLowerCase()

const followedEvery = (everyMs: number) =>
  trackedOrders<IntentsOrder>({
    keyOf: LEDGER,
    keep: 50,
    idOf: orderId,
    isItem: isIntentsOrder,
    isFinal: isDone,
    everyMs,
    checkStatus: async ({ depositAddress, depositMemo }) => {
      const reply = await intentStatus(depositAddress, depositMemo)
      return reply.status === 'UNKNOWN' ? undefined : (stored) => withStatus(stored, reply, Date.now())
    },
    onFinal: (order) => {
      tellPayout(order)
      moneyCame()
    },
  })

const PACES = { list: followedEvery(12_000), watched: followedEvery(8_000) }

/** An account's orders. "watched" follows the same list faster, for a screen that shows one order. */
export function intentsLedger(
  { id, evmAddress }: Pick<WalletAccount, 'id' | 'evmAddress'>,
  pace: keyof typeof PACES = 'list',
): IntentsLedger {
  return PACES[pace](id || evmAddress)
}

const PAYOUTS = { SUCCESS: 'arrived', REFUNDED: 'returned' } as const

/** The list of payments learns what became of an order's deposit. */
export function tellPayout({ depositTx, status }: OrderProgress): void {
  const payout = PAYOUTS[status as keyof typeof PAYOUTS]
  if (depositTx && payout) void endPayout(depositTx, payout).catch(console.error)
}

/** An order has ended: what it paid out, or paid back, may be the coin that something waits for. */
export function moneyCame(): void {
  refreshBalances()
  coinCame()
}

export function refreshBalances(): void {
  for (const family of ['portfolio', 'external-balances', 'own-coins', 'activity'])
    void queryClient.invalidateQueries({ queryKey: [family] })
}
