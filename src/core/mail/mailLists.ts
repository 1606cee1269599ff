import { shortAddress } from '#lib/format/address.ts'
import { speaksAsUs } from '#lib/format/speaksAsUs.ts'

interface Named {
  handle?: string | null
  id?: number | null
  mailAddress: string
}

/** What a peer is called until the person names them. Nobody is called by the wallet's own name. */
export function mailContactLabel({ handle, id, mailAddress }: Named): string {
  if (handle && !speaksAsUs(handle)) return `@${handle}`
  return id ? `#${id}` : shortAddress(mailAddress)
}

/** The name that a peer has taken, whatever it is: for those who judge it. */
export const takenMailName = (peer: Named): string =>
  peer.handle ? `@${peer.handle}` : mailContactLabel(peer)

export function compareThreadsNewestFirst(
  a: { lastMessageAt: number },
  b: { lastMessageAt: number },
): number {
  return b.lastMessageAt - a.lastMessageAt
}
