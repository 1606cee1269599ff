export const CONTACT_KIND_IDS = ['evm', 'solana', 'bitcoin', 'dogecoin', 'zcash', 'monero'] as const
export type ContactKind = (typeof CONTACT_KIND_IDS)[number]

export interface Contact {
  id: string
  label: string
  address: string
  kind: ContactKind
  note?: string | undefined
  createdAt: number
  /** What the person has said is theirs, too. */
  tied?: readonly Tie[] | undefined
}

/** Somebody who writes under a public name and is this contact. */
export interface Tie {
  /** Their messages belong to it. No money goes there. */
  readonly address: string
  readonly name: string
}

/** For lists of contacts: 0x71C765…d8976F. */
export function shortContactAddress(address: string): string {
  return address.length > 16 ? `${address.slice(0, 8)}…${address.slice(-6)}` : address
}
