import { queryClient } from '#app/storage/queryClient.ts'
import { type TrackedOrders, trackedOrders } from '#app/storage/trackedOrders.ts'
import { pqKeys } from '#config/storageKeys/pq.ts'
import { isDone, withStatus } from '#intents/core/intentsOrder.ts'
import { tellPayout } from '#intents/intentsLedger.ts'
import { intentStatus } from '#intents/intentStatus.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { isPqTransferRecord, type PqTransferRecord } from './core/pqTransferRecord.ts'

export type PqTransferLedger = TrackedOrders<PqTransferRecord>

export const PQ_TRANSFER_KEEP = 50

const ledgers = trackedOrders<PqTransferRecord>({
  keyOf: (owner) => pqKeys.transfers + owner.toLowerCase(),
  keep: PQ_TRANSFER_KEEP,
  idOf: ({ depositAddress }) => depositAddress,
  isItem: isPqTransferRecord,
  isFinal: isDone,
  everyMs: 12_000,
  checkStatus: async ({ depositAddress, depositMemo }) => {
    const reply = await intentStatus(depositAddress, depositMemo)
    return reply.explicit ? (stored) => withStatus(stored, reply, Date.now()) : undefined
  },
  onFinal: (record) => {
    tellPayout(record)
    refreshVaults()
  },
})

/** An account's transfers, which are followed while a screen shows them. */
export const pqTransferLedger = ({ id, evmAddress }: Pick<WalletAccount, 'id' | 'evmAddress'>) =>
  ledgers(id || evmAddress)

/** After money has moved: the vaults, their own screens, and the wallet. */
export function refreshVaults(): void {
  for (const family of ['pqx-endpoint', 'pq-account', 'pq-tokens', 'pq-payer', 'pq-solana'])
    void queryClient.invalidateQueries({ queryKey: [family] })
  refreshMoney(queryClient)
}
