import { wipe } from '#lib/bytes/wipe.ts'
import { type AccountAddresses, hdAddresses } from '#keyring/core/hdAddresses.ts'
import { importedKeyBytes } from '#keyring/core/importedKey.ts'
import { listAccounts } from '#keyring/core/listAccounts.ts'
import type { VaultPayload } from '#keyring/core/vaultRecord.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { UserError } from '#lib/UserError.ts'

import type { AccountSecret, SignerContext, UnlockCounters } from './context.ts'
import { phraseSeed } from './phraseSeed.ts'
import { secretBytes } from './secretBytes.ts'

interface Kept {
  value: unknown
  wipe(): void
}

/**
 * The opened vault with what was derived from it. `close` zero-fills every seed and lets each signer wipe what it had
 * kept; strings such as the phrases can only be let go.
 */
export class OpenWallet implements Omit<SignerContext, 'confirmPassword' | 'walletUpload' | 'store'> {
  #payload: VaultPayload
  readonly #derive: typeof hdAddresses
  #accounts: WalletAccount[] | undefined
  /** By wallet id. */
  readonly #seeds = new Map<string, Uint8Array>()
  /** By account id, then by the signer's own name. */
  readonly #kept = new Map<string, Map<string, Kept>>()
  readonly #addresses = new Map<string, AccountAddresses>()
  readonly #quantusAddresses = new Map<string, string>()
  readonly #counters: UnlockCounters = { pqSessionSigns: 0 }
  #closed = false

  private constructor(payload: VaultPayload, derive: typeof hdAddresses) {
    this.#payload = payload
    this.#derive = derive
  }

  static async open(payload: VaultPayload, derive = hdAddresses): Promise<OpenWallet> {
    const wallet = new OpenWallet(payload, derive)
    await wallet.#makeSeeds(payload)
    return wallet
  }

  get payload(): VaultPayload {
    return this.#payload
  }

  /** Takes over a changed vault; what was derived for accounts that stay is not derived again. */
  async replace(payload: VaultPayload): Promise<void> {
    await this.#makeSeeds(payload)
    if (this.#closed) return
    this.#payload = payload
    this.#accounts = undefined
    const accounts = new Set(this.accounts().map((account) => account.id))
    const wallets = new Set(payload.seeds.map((seed) => seed.id))
    for (const id of this.#kept.keys()) if (!accounts.has(id)) this.#forget(id)
    for (const [id, seed] of this.#seeds) {
      if (wallets.has(id)) continue
      wipe(seed)
      this.#seeds.delete(id)
    }
  }

  close(): void {
    this.#closed = true
    for (const id of this.#kept.keys()) this.#forget(id)
    wipe(...this.#seeds.values())
    this.#seeds.clear()
  }

  accounts(): readonly WalletAccount[] {
    this.#accounts ??= listAccounts(this.#payload, {
      addresses: this.#addresses,
      derive: this.#derive,
      seedOf: ({ id }) => this.#seedOf(id),
      quantusAddressOf: (id) => this.#quantusAddresses.get(id) ?? '',
    })
    return this.#accounts
  }

  setQuantusAddress(accountId: string, address: string): void {
    this.#quantusAddresses.set(accountId, address)
    this.#accounts = undefined
  }

  async borrow<Result>(
    accountId: string,
    work: (secret: AccountSecret) => Result | Promise<Result>,
  ): Promise<Result> {
    const secret = this.#secretOf(accountId)
    try {
      return await work(secret)
    } finally {
      wipe(secretBytes(secret))
    }
  }

  keep<Value>(accountId: string, name: string, make: () => Value, wipeValue: (value: Value) => void): Value {
    const ofAccount = this.#kept.get(accountId) ?? new Map<string, Kept>()
    this.#kept.set(accountId, ofAccount)
    const known = ofAccount.get(name)
    if (known) return known.value as Value
    const value = make()
    ofAccount.set(name, { value, wipe: () => wipeValue(value) })
    return value
  }

  counters(): UnlockCounters {
    return this.#counters
  }

  #forget(accountId: string): void {
    for (const kept of this.#kept.get(accountId)?.values() ?? []) kept.wipe()
    this.#kept.delete(accountId)
  }

  #secretOf(accountId: string): AccountSecret {
    for (const { id, mnemonic, accountIndices } of this.#payload.seeds) {
      const derivation = accountIndices.find((index) => `hd:${id}:${index}` === accountId)
      if (derivation === undefined) continue
      return { kind: 'hd', walletId: id, derivation, seed: this.#seedOf(id).slice(), phrase: mnemonic }
    }
    const key = this.#payload.importedKeys.find(({ id }) => `imp:${id}` === accountId)
    if (!key) throw new Error('Unknown account')
    const bytes = importedKeyBytes(key)
    return key.kind === 'evm'
      ? { kind: 'imported-evm', key: bytes }
      : { kind: 'imported-solana', seed: bytes }
  }

  #seedOf(walletId: string): Uint8Array {
    const seed = this.#seeds.get(walletId)
    // A closed wallet must not sign with zeros.
    if (!seed) throw new UserError('Wallet is locked')
    return seed
  }

  async #makeSeeds(payload: VaultPayload): Promise<void> {
    for (const { id, mnemonic } of payload.seeds) {
      if (this.#seeds.has(id)) continue
      const seed = await phraseSeed(mnemonic)
      // The wallet may have been closed meanwhile, and nobody would wipe this seed later.
      if (this.#closed) wipe(seed)
      else this.#seeds.set(id, seed)
    }
  }
}
