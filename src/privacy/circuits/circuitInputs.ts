import { MAX_FOLD, PENDING_KIND, splitPendingWord } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { PendingEntry } from '#privacy/confidential/ConfidentialVersion.ts'

/** A field element as the circuits take it. */
export const fieldText = (value: bigint | number): string => `0x${value.toString(16).padStart(64, '0')}`

/** The slots that both versions fill alike, one for each entry that an update may fold in. */
export function foldedInputs(entries: readonly PendingEntry[]) {
  const slots = Array.from({ length: MAX_FOLD }, (_, at) => entries[at])
  const fields = (read: (entry: PendingEntry) => bigint | number, empty: number) =>
    slots.map((entry) => fieldText(entry ? read(entry) : empty))
  return {
    pending_amount: fields(({ amount }) => amount, 0),
    pending_blinding: fields(({ blinding }) => blinding, 0),
    pending_kind: fields(
      ({ kind }) => (kind === 'deposit' ? PENDING_KIND.CLEAR : PENDING_KIND.NOTE),
      PENDING_KIND.EMPTY,
    ),
    pending_value: fields(({ packed }) => splitPendingWord(packed).value, 0),
  }
}
