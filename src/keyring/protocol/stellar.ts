import type { StellarPayment } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface StellarMethods {
  /** Answers with the signed envelope in base64. */
  signStellarPayment(accountId: string, payment: StellarPayment): string
}

export const stellar: Family<StellarMethods> = {
  signStellarPayment: ['gated', 2],
}
