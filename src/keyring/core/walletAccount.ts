/** What the page knows of an account. Addresses are "" where the account has none. */
export interface WalletAccount {
  /** The position in the list, which shifts when an account is removed: `id` is what names an account. */
  index: number
  /** "hd:", the wallet's id, ":" and the derivation number; or "imp:" and the key's id. */
  id: string
  walletId: string
  walletName: string
  kind: 'hd' | 'imported-evm' | 'imported-solana'
  name: string
  evmAddress: string
  solanaAddress: string
  zcashAddress: string
  moneroAddress: string
  bitcoinAddress: string
  dogecoinAddress: string
  litecoinAddress: string
  bitcoinCashAddress: string
  suiAddress: string
  aptosAddress: string
  /** By the id of the Cosmos chain. */
  cosmosAddresses: Readonly<Record<string, string>>
  xrpAddress: string
  stellarAddress: string
  tronAddress: string
  tonAddress: string
  midnightAddress: string
  nearAddress: string
  /** "" until it has been derived. */
  quantusAddress: string
  starknetAddress: string
  /** The address that Pera and other newer wallets derive. */
  algorandAddress: string
  algorandClassicAddress: string
}

export function hasAddress(account: WalletAccount, address: string): boolean {
  const wanted = address.toLowerCase()
  const values = Object.values(account).flatMap((value: unknown) =>
    typeof value === 'object' && value ? Object.values(value) : value,
  )
  return values.some((value) => typeof value === 'string' && value.toLowerCase() === wanted)
}
