/*
 * Turns a network, level and index into the vault key they name, as a public lock or as its
 * secret, and lends out the account's ordinary fee key. `lockOf` and `withFeeKey` first pass the
 * request through one check of network, level and index, so a refused request derives nothing.
 * Locks may come from the caller's `keep`, while secrets are derived anew at each call. The fee
 * key exists only while the work given to `withFeeKey` runs.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'

import { buildVaultLock, type VaultLock } from '#core/pq/bitcoin/keys/VaultLock.ts'
import { deriveVaultSecret, type VaultSecret } from '#core/pq/bitcoin/keys/VaultSecret.ts'
import { shownBits } from '#core/pq/bitcoin/layouts/layoutFigures.ts'
import { type PqbtcLayouts, PQBTC_LEVEL_LAYOUTS } from '#core/pq/bitcoin/layouts/layouts.ts'
import { SEGWIT_PREFIX } from '#core/pq/bitcoin/transaction/addressToScript.ts'
import type { PqbtcKeyInfo, PqbtcKeyRef, PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'
import { SECP_BRANCHES, secpKey } from '#keyring/core/chainKeys.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { toSegwitAddress } from '#lib/encoding/bech32.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { PqbtcPolicyError } from './PqbtcPolicyError.ts'
import { isKeyIndex } from './requestFields.ts'

export interface VaultKeysOptions {
  /** The wallet's. */
  seed: Uint8Array
  /** The account's derivation number. */
  account: number
  /** Remembers what is public but slow to derive. */
  keep?: (name: string, make: () => VaultLock) => VaultLock
  /** Weaker sets for tests, on regtest only. */
  layouts?: PqbtcLayouts
  /**
   * Only an explicit false closes mainnet; left out, it counts as open.
   */
  isMainnetOpen?: boolean
}

/** Derives the keys that a request names, once it names keys that exist. */
export class VaultKeys {
  readonly layouts: PqbtcLayouts
  readonly #options: VaultKeysOptions

  constructor(options: VaultKeysOptions) {
    this.#options = options
    this.layouts = options.layouts ?? PQBTC_LEVEL_LAYOUTS
  }

  /**
   * The check runs before `keep` is asked, so a remembered lock is not handed out for a request
   * that is now refused.
   */
  lockOf(ref: PqbtcKeyRef): VaultLock {
    this.#check(ref)
    const make = () => buildVaultLock(this.secretOf(ref))
    // Named by layout id, not by level, so a level given another layout does not find the old
    // lock. Seed and account are not in the name: one `keep` must serve a single account of a
    // single seed.
    const name = `pqbtc/${ref.network}/${this.layouts[ref.level].id}/${ref.index}`
    return this.#options.keep?.(name, make) ?? make()
  }

  infoOf(ref: PqbtcKeyRef): PqbtcKeyInfo {
    const { keyId, address, scriptPubKey, path } = this.lockOf(ref)
    const { network, level, index } = ref
    const bits = shownBits(path.layout)
    return { network, level, index, keyId, address, scriptPubKey: bytesToHex(scriptPubKey), bits }
  }

  /**
   * Makes no check of its own. Callers go through `lockOf` first, with the same reference.
   */
  secretOf({ network, level, index }: PqbtcKeyRef): VaultSecret {
    const { seed, account } = this.#options
    return deriveVaultSecret(seed, { network, layout: this.layouts[level], account, index })
  }

  /** The account's ordinary address. Its coins pay for faster spends. */
  feeAddress(network: PqbtcNetwork): string {
    return this.withFeeKey(network, (key) => {
      const keyHash = hash160(secp256k1.getPublicKey(key, true))
      return toSegwitAddress(SEGWIT_PREFIX[network], 0, keyHash)
    })
  }

  /**
   * The key is wiped as soon as `work` returns or throws. A returned promise is not awaited, so
   * `work` must be done with the key bytes by then.
   */
  withFeeKey<Result>(network: PqbtcNetwork, work: (key: Uint8Array) => Result): Result {
    // Only the network matters here; the level and index are just valid values to satisfy the
    // check.
    this.#check({ network, level: 'fast', index: 0 })
    const { seed, account } = this.#options
    // Every network but mainnet shares coin type 1, the one for test networks.
    const branch = network === 'mainnet' ? SECP_BRANCHES.bitcoin : { name: 'Bitcoin', path: "84'/1'/0'/0" }
    const key = secpKey(seed, branch, account)
    try {
      return work(key)
    } finally {
      wipe(key)
    }
  }

  #check(ref: Partial<PqbtcKeyRef> | undefined): void {
    const { network = '', level = '', index } = ref ?? {}
    // `Object.hasOwn` keeps inherited names such as `toString` from passing as a network or level.
    // A missing request ends here too, as a policy error.
    if (!Object.hasOwn(SEGWIT_PREFIX, network)) throw new PqbtcPolicyError('unknown Bitcoin network')
    if (!Object.hasOwn(this.layouts, level)) throw new PqbtcPolicyError('unknown vault level')
    if (!isKeyIndex(index)) throw new PqbtcPolicyError('bad key index')
    if (network === 'mainnet' && this.#options.isMainnetOpen === false)
      throw new PqbtcPolicyError(
        'the Bitcoin vault is not open on mainnet yet (it opens after independent review)',
      )
    // Looks at the option, not at `this.layouts`, which is always set.
    if (this.#options.layouts && network !== 'regtest')
      throw new PqbtcPolicyError('test layouts exist on regtest only')
  }
}
