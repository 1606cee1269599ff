// Whom a private transfer was for. The list of orders lies open, so this rests sealed beside it.

import { type AccountSealer, sealedAccountStore } from '#app/storage/sealedAccountStore.ts'
import { boundedWrite } from '#chains/payments.ts'

const KEEP = 30

interface Recipient {
  readonly orderId: string
  readonly name: string
}

const recipientsOf = (sealer: AccountSealer, accountId: string) =>
  sealedAccountStore<readonly Recipient[]>(sealer, accountId, 'transfer-recipients', [])

/** Doesn't hold a transfer up: without it only a name is missing. */
export const noteRecipient = (sealer: AccountSealer, accountId: string, one: Recipient): Promise<unknown> =>
  boundedWrite(recipientsOf(sealer, accountId).change((all) => [one, ...all].slice(0, KEEP)))

/** By their order's id. */
export async function readRecipients(
  sealer: AccountSealer,
  accounts: readonly { readonly id: string }[],
): Promise<ReadonlyMap<string, string>> {
  const read = await Promise.allSettled(accounts.map(({ id }) => recipientsOf(sealer, id).read()))
  const all = read.flatMap((list) => (list.status === 'fulfilled' ? list.value : []))
  return new Map(all.map(({ orderId, name }) => [orderId, name]))
}
