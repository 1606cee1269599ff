export const CONTACT_KIND_IDS = ['evm', 'solana', 'bitcoin', 'dogecoin', 'zcash', 'monero'] as const
export type ContactKind = (typeof CONTACT_KIND_IDS)[number]

export interface Contact {
  id: string
  label: string
  address: string
  kind: ContactKind
  note?: string | undefined
  createdAt: number
}

/** For lists of contacts: 0x71C765…d8976F. */
export function shortContactAddress(address: string): string {
  return address.length > 16 ? `${address.slice(0, 8)}…${address.slice(-6)}` : address
}
