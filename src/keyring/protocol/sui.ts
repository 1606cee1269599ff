import type { Family } from './Family.ts'

export interface SuiMethods {
  /** Takes the transaction and answers with the signature, both in base64. */
  signSuiTx(accountId: string, transactionB64: string): string
}

export const sui: Family<SuiMethods> = {
  signSuiTx: ['gated', 2],
}
