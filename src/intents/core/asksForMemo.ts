interface Delivery {
  readonly delivery: 'mine' | 'external'
  readonly address: string
  /** The address that the person said needs no memo. */
  readonly noMemoFor?: string | undefined
}

/** Here exchanges tell their customers apart by a memo or tag, and an order pays out without one. */
const WITH_MEMOS: ReadonlySet<string> = new Set(['xrp', 'stellar', 'ton'])

/** "open" until the person has said that the address needs none. */
export function asksForMemo(kind: string, delivery: Delivery): 'open' | 'answered' | undefined {
  if (delivery.delivery === 'mine' || !WITH_MEMOS.has(kind)) return undefined
  return delivery.noMemoFor === delivery.address.trim() ? 'answered' : 'open'
}
