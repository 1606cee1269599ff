import { wipe } from '#lib/bytes/wipe.ts'
import { SECP_BRANCHES, secpKey } from '#keyring/core/chainKeys.ts'
import { UserError } from '#lib/UserError.ts'

import type { AccountSecret, SignerContext } from './context.ts'

/** Lends the account's 32-byte EVM key and wipes it afterwards. */
export function borrowEvmKey<Result>(
  context: SignerContext,
  accountId: string,
  work: (privateKey: Uint8Array) => Result | Promise<Result>,
): Promise<Result> {
  return context.borrow(accountId, async (secret) => {
    const privateKey = evmKeyOf(secret)
    try {
      return await work(privateKey)
    } finally {
      wipe(privateKey)
    }
  })
}

function evmKeyOf(secret: AccountSecret): Uint8Array {
  switch (secret.kind) {
    case 'hd':
      return secpKey(secret.seed, SECP_BRANCHES.evm, secret.derivation)
    case 'imported-evm':
      return secret.key
    case 'imported-solana':
      throw new UserError("This is a Solana-only account — it can't sign EVM transactions")
  }
}
