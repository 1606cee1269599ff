import { knownPayments } from '#chains/payments.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'

/** Whether one of this device's payments to the address has arrived on the network, perhaps over a bridge. */
export async function wasPaidOn(network: string, address: string): Promise<boolean> {
  const wanted = normalizeRecipient(address)
  return (await knownPayments()).some(
    (one) =>
      (one.gets?.network ?? one.network) === network &&
      one.end?.is === 'done' &&
      normalizeRecipient(one.to) === wanted,
  )
}
