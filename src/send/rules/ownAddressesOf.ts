import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Place } from '#portfolio/core/lostAddresses.ts'

/** Every address that the account can be paid at. */
export function ownAddressesOf(account: WalletAccount): string[] {
  return [
    account.evmAddress,
    account.solanaAddress,
    account.bitcoinAddress,
    account.dogecoinAddress,
    account.litecoinAddress,
    account.bitcoinCashAddress,
    account.zcashAddress,
    account.moneroAddress,
    account.suiAddress,
    account.aptosAddress,
    account.xrpAddress,
    account.stellarAddress,
    account.tronAddress,
    account.tonAddress,
    account.nearAddress,
    account.quantusAddress,
    account.starknetAddress,
    account.algorandAddress,
    account.algorandClassicAddress,
    ...Object.values(account.cosmosAddresses),
  ].filter(Boolean)
}

/** Its addresses on networks that write them alike. */
export const alikeAddressesOf = ({ suiAddress, aptosAddress, starknetAddress }: WalletAccount): Place[] =>
  [
    { network: 'sui', address: suiAddress },
    { network: 'aptos', address: aptosAddress },
    { network: 'starknet', address: starknetAddress },
  ].filter(({ address }) => Boolean(address))

/** Where the account pays from on a network beside the EVM's and Solana; "" where it has none. */
export function ownAddressOn(account: WalletAccount, network: string): string {
  const { bitcoinCashAddress: bitcoincash, cosmosAddresses } = account
  const fields: Readonly<Record<string, unknown>> = { bitcoincashAddress: bitcoincash, ...account }
  const address = cosmosAddresses[network] ?? fields[`${network}Address`]
  return typeof address === 'string' ? address : ''
}
