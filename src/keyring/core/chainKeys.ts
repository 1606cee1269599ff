import { wipe } from '#lib/bytes/wipe.ts'

import { bip32Children, bip32Derive, bip32Master } from './bip32.ts'
import { slip10Key } from './slip10.ts'

// Where each chain's keys hang below a wallet's seed. Changing a line here hides people's money from them.

export interface SecpBranch {
  name: string
  /** Below it stands one soft level: the account's derivation number. */
  path: string
}

export const SECP_BRANCHES = {
  evm: { name: 'EVM', path: "44'/60'/0'/0" },
  zcash: { name: 'Zcash', path: "44'/133'/0'/0" },
  bitcoin: { name: 'Bitcoin', path: "84'/0'/0'/0" },
  dogecoin: { name: 'Dogecoin', path: "44'/3'/0'/0" },
  litecoin: { name: 'Litecoin', path: "84'/2'/0'/0" },
  bitcoincash: { name: 'Bitcoin Cash', path: "44'/145'/0'/0" },
  xrp: { name: 'XRP', path: "44'/144'/0'/0" },
  tron: { name: 'Tron', path: "44'/195'/0'/0" },
  midnight: { name: 'Midnight', path: "44'/2400'/0'/0" },
} as const satisfies Record<string, SecpBranch>

/** Most Cosmos chains share their keys; a chain's coin type says which it takes. */
export function cosmosBranch({ name, coinType }: { name: string; coinType: number }): SecpBranch {
  return { name, path: `44'/${coinType}'/0'/0` }
}

const ED_LEVELS = {
  solana: (derivation: number) => [44, 501, derivation, 0],
  sui: (derivation: number) => [44, 784, derivation, 0, 0],
  aptos: (derivation: number) => [44, 637, derivation, 0, 0],
  stellar: (derivation: number) => [44, 148, derivation],
  ton: (derivation: number) => [44, 607, derivation],
  near: (derivation: number) => (derivation === 0 ? [44, 397, 0] : [44, 397, 0, 0, derivation]),
  algorandClassic: (derivation: number) => [44, 283, derivation, 0, 0],
} as const
export type EdChain = keyof typeof ED_LEVELS
export const ED_CHAINS = Object.keys(ED_LEVELS) as EdChain[]

/** The 32-byte private key of an account. The caller wipes it. */
export function secpKey(seed: Uint8Array, branch: SecpBranch, derivation: number): Uint8Array {
  const keys = new SecpKeys(seed)
  try {
    return keys.at(branch, derivation)
  } finally {
    keys.wipe()
  }
}

/** The 32-byte Ed25519 seed of an account. The caller wipes it. */
export function edKey(seed: Uint8Array, chain: EdChain, derivation: number): Uint8Array {
  return slip10Key(seed, ED_LEVELS[chain](derivation))
}

/** The 32 bytes from which an account's ML-DSA-87 key on Quantus is generated. The caller wipes them. */
export function quantusKeySeed(seed: Uint8Array, derivation: number): Uint8Array {
  return slip10Key(seed, [44, 189_189, derivation, 0, 0], 'Dilithium seed')
}

/** The private keys of many accounts of one wallet: what they share is derived once. */
export class SecpKeys {
  readonly #master: ReturnType<typeof bip32Master>
  readonly #branches = new Map<string, ReturnType<typeof bip32Children>>()
  readonly #secrets: Uint8Array[] = []

  constructor(seed: Uint8Array) {
    this.#master = bip32Master(seed)
    this.#secrets.push(this.#master.key, this.#master.chainCode)
  }

  /** The caller wipes the key. */
  at(branch: SecpBranch, derivation: number): Uint8Array {
    try {
      const child = this.#children(branch.path)(derivation)
      wipe(child.chainCode)
      return child.key
    } catch {
      throw new Error(`${branch.name} derivation failed`)
    }
  }

  wipe(): void {
    wipe(...this.#secrets)
    this.#branches.clear()
  }

  #children(path: string): ReturnType<typeof bip32Children> {
    const known = this.#branches.get(path)
    if (known) return known
    const node = bip32Derive(this.#master, path)
    this.#secrets.push(node.key, node.chainCode)
    const children = bip32Children(node)
    this.#branches.set(path, children)
    return children
  }
}
