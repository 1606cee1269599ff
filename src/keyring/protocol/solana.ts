import type { Family } from './Family.ts'

export interface SolanaMethods {
  /** Answers with the signature, 64 bytes. */
  signSolanaMessage(accountId: string, message: Uint8Array): Uint8Array
}

export const solana: Family<SolanaMethods> = {
  signSolanaMessage: ['gated', 2],
}
