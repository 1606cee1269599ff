import { UserError } from '#lib/UserError.ts'

import type { SignerContext } from './context.ts'

/**
 * For chains that only accounts of a recovery phrase have; others fail with `refusal`. `work` gets the 64-byte seed and
 * the account's derivation number.
 */
export function borrowSeed<Result>(
  context: SignerContext,
  accountId: string,
  refusal: string,
  work: (seed: Uint8Array, derivation: number) => Result | Promise<Result>,
): Promise<Result> {
  return context.borrow(accountId, (secret) => {
    if (secret.kind !== 'hd') throw new UserError(refusal)
    return work(secret.seed, secret.derivation)
  })
}
