import { attempt } from '#lib/attempt.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'
import { UserError } from '#lib/UserError.ts'

import { importedKeyAddress } from './importedKey.ts'
import { readRecoveryPhrase } from './recoveryPhrase.ts'
import type { ImportedKey, VaultPayload, VaultSeed } from './vaultRecord.ts'

// Each change answers with a new payload and leaves the old one as it was, so that a change that can't be saved has
// never happened.

export function newVault(seed: VaultSeed, createdAt: number): VaultPayload {
  return { version: 1, seeds: [seed], importedKeys: [], createdAt }
}

/** The next account of the named wallet, or of the first. A removed number comes back only if it was the largest. */
export function withAccount(vault: VaultPayload, walletId: string | undefined): VaultPayload {
  const wallet = vault.seeds.find(({ id }) => id === walletId) ?? vault.seeds[0]
  if (!wallet) throw new Error('No wallet')
  const next = Math.max(-1, ...wallet.accountIndices) + 1
  const grown = { ...wallet, accountIndices: [...wallet.accountIndices, next] }
  return { ...vault, seeds: vault.seeds.map((seed) => (seed === wallet ? grown : seed)) }
}

export function withWallet(vault: VaultPayload, typedPhrase: string, id: string): VaultPayload {
  const mnemonic = readRecoveryPhrase(typedPhrase)
  if (vault.seeds.some((seed) => seed.mnemonic === mnemonic))
    throw new UserError('That wallet is already imported')
  const name = `Wallet ${vault.seeds.length + 1}`
  return { ...vault, seeds: [...vault.seeds, { id, name, mnemonic, accountIndices: [0] }] }
}

export function withImportedKey(vault: VaultPayload, typedKey: string, id: string): VaultPayload {
  const key = readPrivateKey(typedKey)
  const address = addressOf(key)
  if (vault.importedKeys.some((known) => importedKeyAddress(known) === address))
    throw new UserError('That account is already imported')
  const name = `Imported ${vault.importedKeys.length + 1}`
  return { ...vault, importedKeys: [...vault.importedKeys, { id, name, ...key }] }
}

/** Everything that either of the two holds. What both have stays as it is here. */
export function withAllOf(vault: VaultPayload, other: VaultPayload): VaultPayload {
  const grown = vault.seeds.map((seed) => {
    const same = other.seeds.find(({ mnemonic }) => mnemonic === seed.mnemonic)
    return {
      ...seed,
      accountIndices: [...new Set([...seed.accountIndices, ...(same?.accountIndices ?? [])])],
    }
  })
  const known = new Set(vault.importedKeys.map(importedKeyAddress))
  return {
    ...vault,
    seeds: [
      ...grown,
      ...other.seeds.filter(({ mnemonic }) => !vault.seeds.some((seed) => seed.mnemonic === mnemonic)),
    ],
    importedKeys: [
      ...vault.importedKeys,
      ...other.importedKeys.filter((key) => !known.has(importedKeyAddress(key))),
    ],
  }
}

/** Whether `vault` has every account of the other one. */
export const holdsAllOf = (vault: VaultPayload, other: VaultPayload): boolean =>
  countAccounts(withAllOf(vault, other)) === countAccounts(vault)

const countAccounts = ({ seeds, importedKeys }: VaultPayload): number =>
  seeds.reduce((sum, { accountIndices }) => sum + accountIndices.length, importedKeys.length)

/** A wallet goes with its last account. An id that nobody has changes nothing. */
export function withoutAccount(vault: VaultPayload, accountId: string): VaultPayload {
  if (countAccounts(vault) <= 1) throw new UserError("Can't remove your only account")
  const seeds = vault.seeds.map((seed) => ({
    ...seed,
    accountIndices: seed.accountIndices.filter((index) => `hd:${seed.id}:${index}` !== accountId),
  }))
  return {
    ...vault,
    seeds: seeds.filter(({ accountIndices }) => accountIndices.length > 0),
    importedKeys: vault.importedKeys.filter(({ id }) => `imp:${id}` !== accountId),
  }
}

const NO_KEY = 'Not a valid EVM (hex) or Solana (base58) private key'

type PrivateKey = Pick<ImportedKey, 'kind' | 'secret'>

function readPrivateKey(typed: string): PrivateKey {
  const text = typed.trim()
  if (/^(?:0x)?[0-9a-f]{64}$/i.test(text)) return { kind: 'evm', secret: text.slice(-64).toLowerCase() }
  const length = attempt(() => base58ToBytes(text).length)
  if (length === undefined) throw new UserError(NO_KEY)
  if (length !== 32 && length !== 64) throw new UserError('Invalid Solana key length')
  return { kind: 'solana', secret: text }
}

/** Zero and numbers beyond the curve's order look like keys and are none. */
function addressOf(key: PrivateKey): string {
  try {
    return importedKeyAddress(key)
  } catch {
    throw new UserError(NO_KEY)
  }
}
