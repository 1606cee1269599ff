import { wipe } from '#lib/bytes/wipe.ts'
import { edKey } from '#keyring/core/chainKeys.ts'
import { UserError } from '#lib/UserError.ts'

import type { AccountSecret, SignerContext } from './context.ts'

/** Lends the 32-byte Ed25519 seed of the account's Solana key and wipes it afterwards. */
export function borrowSolanaSeed<Result>(
  context: SignerContext,
  accountId: string,
  work: (seed: Uint8Array) => Result | Promise<Result>,
): Promise<Result> {
  return context.borrow(accountId, async (secret) => {
    const seed = solanaSeedOf(secret)
    try {
      return await work(seed)
    } finally {
      wipe(seed)
    }
  })
}

function solanaSeedOf(secret: AccountSecret): Uint8Array {
  switch (secret.kind) {
    case 'hd':
      return edKey(secret.seed, 'solana', secret.derivation)
    case 'imported-solana':
      return secret.seed
    case 'imported-evm':
      throw new UserError("This is an EVM-only account — it can't sign Solana transactions")
  }
}
