/*
 * Derives an account's agent vault key, by path from a seed or by label from an imported EVM key,
 * and the address that belongs to it. Both depend on nothing but the secret, so one account has
 * one vault, and a changed path or label would lead to a different address.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'

import { wipe } from '#lib/bytes/wipe.ts'
import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { bip32Key } from '#keyring/core/bip32.ts'
import { relatedKey } from '#keyring/core/relatedKey.ts'
import type { AccountSecret } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

/** The key of the account that holds what the agent may trade with. The caller wipes it. */
export function agentVaultKey(secret: AccountSecret): Uint8Array {
  switch (secret.kind) {
    case 'hd':
      // Derivation 1 gives 44'/60'/9001'/1'/0'. The 9001' keeps it apart from the session keys
      // under 9000'.
      return bip32Key(secret.seed, `44'/60'/9001'/${secret.derivation}'/0'`)
    case 'imported-evm':
      return relatedKey(secret.key, 'zelvar-agent-vault-v1')
    case 'imported-solana':
      throw new UserError('This is a Solana-only account — it has no Monad agent vault')
  }
}

export function agentVaultAddressOf(secret: AccountSecret): string {
  const key = agentVaultKey(secret)
  const address = evmAddress(evmAccountId(secp256k1.getPublicKey(key, false)))
  wipe(key)
  return address
}
