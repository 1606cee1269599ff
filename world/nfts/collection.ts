/** An NFT as its maker wrote it. On Bitcoin it is an inscription, or with `satributes` a rare sat. */
export interface Collectible {
  name?: string
  collection?: string
  /** `ipfs://…` and `ar://…` are drawn by the gateways here, unless they end in "gone". */
  image?: string
  satributes?: readonly string[]
}

/** `id` counts up through the whole world. */
export type Minted = Collectible & { id: number }

export type OwnedBy = (network: string, owner: string) => readonly Minted[]

/** Who owns what. Only the indexers know it: no contract on a chain stands behind these. */
export function createCollection() {
  const owned = new Map<string, Minted[]>()
  const keyOf = (network: string, owner: string) => `${network} ${owner.toLowerCase()}`
  const ownedBy: OwnedBy = (network, owner) => owned.get(keyOf(network, owner)) ?? []
  let minted = 0
  const mint = (network: string, owner: string, items: readonly Collectible[]) => {
    const added = items.map((item) => ({ ...item, id: ++minted }))
    owned.set(keyOf(network, owner), [...ownedBy(network, owner), ...added])
  }
  return { mint, ownedBy }
}
