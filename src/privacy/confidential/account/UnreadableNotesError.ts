import { UserError } from '#lib/UserError.ts'
import type { PendingEntry } from '#privacy/confidential/ConfidentialVersion.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

/** An update would pass over payments that don't open, and the person hasn't agreed to lose them. */
export class UnreadableNotesError extends UserError {
  override readonly name = 'UnreadableNotesError'
  readonly entries: readonly PendingEntry[]

  constructor(entries: readonly PendingEntry[], whose: 'yours' | 'tavrisk' = 'yours') {
    const key = whose === 'yours' ? 'unreadable' : 'unreadableTavrisk'
    super(entries.length === 1 ? t(`${key}.one`) : t(`${key}.other`, { n: entries.length }))
    this.entries = entries
  }
}
