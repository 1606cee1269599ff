import { addPayment } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { ActivityRow } from './activityRow.ts'

/** As long as a review asks about an equal payment. */
const NEWS_MS = 24 * 3_600_000

/** What the account paid and this device has no record of, as after a restore: a review that would repeat it asks first. */
export async function learnPayments(
  { id: accountId }: Pick<WalletAccount, 'id'>,
  rows: readonly ActivityRow[],
): Promise<void> {
  for (const { source, kind, status, chainId, hash, timestamp, counterparty, amountUi, symbol } of rows) {
    const isOpen = status === 'pending'
    const at = timestamp || Date.now()
    const isNews = isOpen || (status === 'confirmed' && timestamp > Date.now() - NEWS_MS)
    if (source !== 'explorer' || kind !== 'sent' || !counterparty || !isNews) continue
    await addPayment({
      id: `${chainId}:${hash}`,
      at,
      hash,
      network: chainId,
      accountId,
      payer: accountId,
      to: counterparty,
      coin: { address: 'native', symbol },
      amount: amountUi,
      // It is no news on home.
      ...(!isOpen && { end: { is: 'done', at }, dismissed: true }),
    })
  }
}
