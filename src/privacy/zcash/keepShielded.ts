import { keepPayment, type NewPayment, type PaymentOutcome } from '#chains/payments.ts'
import { notePaidPrivately } from '#chains/repeat/paidPrivately.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { announceBroadcast, type OnProgress } from '#lib/outcome.ts'

/** What a shielded payment would be in public. */
export const shieldedPayment = (
  account: WalletAccount,
  { to, amount, usd }: Pick<NewPayment, 'to' | 'amount' | 'usd'>,
): NewPayment => ({
  network: 'zcash',
  accountId: account.id,
  payer: account.id,
  to,
  coin: { address: 'native', symbol: 'ZEC' },
  amount,
  usd: usd ?? null,
})

/**
 * A phone that ends the page finds the payment in the list again. Recipient and sum are kept apart, sealed. The engine
 * names no transaction, so the name is our own.
 */
export function keepShielded<Ended extends PaymentOutcome>(
  account: WalletAccount,
  payment: NewPayment,
  onProgress: OnProgress,
  send: () => Promise<Ended>,
): Promise<Ended> {
  const operation = crypto.randomUUID()
  const listed: NewPayment = { ...payment, to: '', amount: null, usd: null, use: 'private' }
  return keepPayment(listed, onProgress, async (told) => {
    await notePaidPrivately({ account, keyring }, payment, operation)
    await announceBroadcast(told, { operation })
    return send()
  })
}
