import { bytesToBase64 } from '#lib/encoding/base64.ts'

// Insecure pages and old web views have no locks; there this page at least knows its own payments.
const claimed = new Set<string>()

/**
 * Whether no tab has signed, or is about to sign, the very same message. Equal payments that name the same block have one
 * signature: the network makes one payment of them, and both would be told that theirs has arrived.
 */
export function claimMessage(message: Uint8Array): Promise<boolean> {
  const name = `zelvar-solana-message:${bytesToBase64(message)}`
  const { locks } = (globalThis.navigator ?? {}) as { locks?: LockManager }
  if (!locks) {
    const isFree = !claimed.has(name)
    claimed.add(name)
    return Promise.resolve(isFree)
  }
  return new Promise((resolve, reject) => {
    const hold = (lock: Lock | null) => {
      resolve(lock !== null)
      // Held as long as the page is there, which is longer than the network takes the message.
      return lock ? new Promise<never>(() => undefined) : undefined
    }
    locks.request(name, { ifAvailable: true }, hold).catch(reject)
  })
}
