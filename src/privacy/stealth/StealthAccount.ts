import type { KeyringCalls } from '#keyring/protocol.ts'

/** One account as private payments work with it. A `Mailer` is one. */
export interface StealthAccount {
  readonly accountId: string
  readonly keyring: KeyringCalls
}
