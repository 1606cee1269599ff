import { queryClient } from '#app/storage/queryClient.ts'
import { type TrackedOrders, trackedOrders } from '#app/storage/trackedOrders.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { type IntentsOrder, isDone, isIntentsOrder, orderId, withStatus } from './core/intentsOrder.ts'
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
    onFinal: refreshBalances,
  })

const PACES = { list: followedEvery(12_000), watched: followedEvery(8_000) }

/** An account's orders. "watched" follows the same list faster, for a screen that shows one order. */
export function intentsLedger(
  { id, evmAddress }: Pick<WalletAccount, 'id' | 'evmAddress'>,
  pace: keyof typeof PACES = 'list',
): IntentsLedger {
  return PACES[pace](id || evmAddress)
}

export function refreshBalances(): void {
  for (const family of ['portfolio', 'external-balances', 'activity'])
    void queryClient.invalidateQueries({ queryKey: [family] })
}
