import { shortAddress } from '#lib/format/address.ts'

/** What a peer is called until the person names them. */
export function mailContactLabel({
  handle,
  id,
  mailAddress,
}: {
  handle?: string | null
  id?: number | null
  mailAddress: string
}): string {
  if (handle) return `@${handle}`
  return id ? `#${id}` : shortAddress(mailAddress)
}

export function compareThreadsNewestFirst(
  a: { lastMessageAt: number },
  b: { lastMessageAt: number },
): number {
  return b.lastMessageAt - a.lastMessageAt
}
