import { seededBytes } from '#core/mail/testing/testIdentity.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { type VaultKeys, deriveVaultKeys } from '#passwords/core/keys/vaultKeys.ts'
import { KovraVault } from '#passwords/core/vault/KovraVault.ts'
import type { VaultOptions } from '#passwords/core/vault/VaultState.ts'

export const NOW = Date.UTC(2026, 10, 15)
export const CACHE_KEY = new Uint8Array(32).fill(7)

const keySets = new Map<string, VaultKeys>()
let [opened, ticks] = [0, 0]

export function keysOf(name: string): VaultKeys {
  const keys = keySets.get(name) ?? deriveVaultKeys(seededBytes(name)(32))
  keySets.set(name, keys)
  return keys
}

/** Another device of the person with this name. All share one clock, which moves with every look. */
export function testVault(
  name: string,
  client: BucketClient,
  seed = String(opened++),
  more?: Partial<VaultOptions>,
): KovraVault {
  const options = { now: () => NOW + ticks++, rng: seededBytes(name + seed), ...more }
  return new KovraVault(keysOf(name), client, options)
}

/** Locks and unlocks: the new vault has only what the snapshot kept. */
export function relocked(name: string, vault: KovraVault, client: BucketClient): KovraVault {
  const snapshot = vault.snapshot(CACHE_KEY)
  vault.close()
  const next = testVault(name, client)
  next.restore(CACHE_KEY, snapshot)
  return next
}

export const titlesOf = (vault: KovraVault): string[] => vault.list().map(({ entry }) => entry.title)
