import { type AccountAddresses, type hdAddresses, NO_ADDRESSES } from './hdAddresses.ts'
import { importedKeyAddress } from './importedKey.ts'
import type { ImportedKey, VaultPayload, VaultSeed } from './vaultRecord.ts'
import type { WalletAccount } from './walletAccount.ts'

export interface AccountSources {
  /** By account id. Deriving them is costly, so the list adds to this map and never asks twice. */
  addresses: Map<string, AccountAddresses>
  derive: typeof hdAddresses
  /** The 64 bytes of a wallet's phrase. They are only read. */
  seedOf(wallet: VaultSeed): Uint8Array
  /** "" until it has been derived. */
  quantusAddressOf(accountId: string): string
}

/** Every account in list order: those of each wallet, then the imported keys. */
export function listAccounts(vault: VaultPayload, sources: AccountSources): WalletAccount[] {
  const accounts = [
    ...vault.seeds.flatMap((wallet) => walletAccounts(wallet, sources)),
    ...vault.importedKeys.map((key) => importedAccount(key, sources)),
  ]
  return accounts.map((account, index) => ({ index, ...account }))
}

function walletAccounts(wallet: VaultSeed, sources: AccountSources): Omit<WalletAccount, 'index'>[] {
  const idOf = (derivation: number) => `hd:${wallet.id}:${derivation}`
  const missing = wallet.accountIndices.filter((derivation) => !sources.addresses.has(idOf(derivation)))
  if (missing.length > 0) {
    const derived = sources.derive(sources.seedOf(wallet), missing)
    for (const [derivation, addresses] of derived) sources.addresses.set(idOf(derivation), addresses)
  }
  return wallet.accountIndices.map((derivation, place) => ({
    id: idOf(derivation),
    walletId: wallet.id,
    walletName: wallet.name,
    kind: 'hd',
    name: `Account ${place + 1}`,
    ...(sources.addresses.get(idOf(derivation)) ?? NO_ADDRESSES),
    quantusAddress: sources.quantusAddressOf(idOf(derivation)),
  }))
}

function importedAccount(key: ImportedKey, sources: AccountSources): Omit<WalletAccount, 'index'> {
  const id = `imp:${key.id}`
  let addresses = sources.addresses.get(id)
  if (!addresses) {
    const field = key.kind === 'evm' ? 'evmAddress' : 'solanaAddress'
    addresses = { ...NO_ADDRESSES, [field]: importedKeyAddress(key) }
    sources.addresses.set(id, addresses)
  }
  return {
    id,
    walletId: key.id,
    walletName: 'Imported',
    kind: `imported-${key.kind}`,
    name: key.name,
    ...addresses,
    quantusAddress: '',
  }
}
