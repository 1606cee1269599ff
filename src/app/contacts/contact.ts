export type ContactKind = 'evm' | 'solana' | 'bitcoin' | 'dogecoin' | 'zcash' | 'monero'

/** A person or place that money is sent to, with one address. */
export interface Contact {
  id: string
  label: string
  address: string
  kind: ContactKind
  note?: string
  createdAt: number
}
