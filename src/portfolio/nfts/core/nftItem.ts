/** Texts were written by whoever made it, and are cleaned and bounded where they are parsed. */
export interface NftItem {
  /** A network of the registry, or "bitcoin". */
  chainId: string
  chainName: string
  /** On Solana the collection's address. Empty when there is none, as always on Bitcoin. */
  contract: string
  tokenId: string
  name: string
  collection: string
  image: string | null
  /** "ERC-721", "ERC-1155", a Solana asset interface, "Ordinal" or "Rare Sat". */
  standard: string
}

export interface NftHoldings {
  items: NftItem[]
  /** The names of the networks that didn't answer. Their items are those of the last read. */
  unread: string[]
}
