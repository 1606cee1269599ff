import type { XrpPayment } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface XrpMethods {
  /** Answers with the signed transaction in upper-case hex. */
  signXrpPayment(accountId: string, payment: XrpPayment): string
}

export const xrp: Family<XrpMethods> = {
  signXrpPayment: ['gated', 2],
}
