import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

/** Records that only one account opens, and only under the label that they were sealed with. */
export interface MailStoreMethods {
  /** A label is a lower-case letter and up to 31 more, digits or hyphens; "session" is the worker's own. */
  mailSealStore(accountId: string, label: string, data: string): Hex
  mailOpenStore(accountId: string, label: string, sealed: string): Hex
}

export const mailStore: Family<MailStoreMethods> = {
  mailSealStore: ['open', 3],
  mailOpenStore: ['open', 3],
}
