import { parsePartMarker } from '#core/mail/partMarkers.ts'

/** Texts that wait for their other parts, by their part count. */
export type PendingTexts = Readonly<Record<string, PendingText>>

interface PendingText {
  readonly total: number
  readonly parts: Readonly<Record<string, string>>
  /** When its first part arrived. */
  readonly at: number
}

/** Takes in one envelope's body. `whole` is null while parts are missing, and for a part that no text can have. */
export function reassembleParts(
  pending: PendingTexts,
  body: string,
  nowMs: number,
): { pending: PendingTexts; whole: string | null } {
  const { seq, total, text } = parsePartMarker(body)
  if (total <= 1) return { pending, whole: text }
  if (!Number.isSafeInteger(total) || seq < 1 || seq > total) return { pending, whole: null }
  const { [String(total)]: held, ...others } = pending
  // A number that is held already belongs to the next text: the one before it broke off.
  const slot = held && !(seq in held.parts) ? held : { total, parts: {}, at: nowMs }
  const parts: PendingText['parts'] = { ...slot.parts, [seq]: text }
  if (Object.keys(parts).length < total)
    return { pending: { ...others, [total]: { ...slot, parts } }, whole: null }
  return { pending: others, whole: Array.from({ length: total }, (_, at) => parts[at + 1]).join('') }
}
