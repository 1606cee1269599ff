import { hashAuthorization } from 'viem/utils'

import { smartAccounts } from '#config/deployment/smartAccounts.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { Signer } from '#keyring/worker/context.ts'
import type { SignedAuthorization } from '#keyring/core/signRequests.ts'
import { UserError } from '#lib/UserError.ts'

import { signDigest } from './signDigest.ts'

/** Delegating to the zero address takes a delegation back. */
const NOBODY = '0x0000000000000000000000000000000000000000'
const TRUSTED_DELEGATES: ReadonlySet<string> = new Set(
  [...Object.values(smartAccounts), NOBODY]
    .filter((address) => address !== '')
    .map((address) => address.toLowerCase()),
)

export const signAuthorization: Signer<'signAuthorization'> = (
  context,
  accountId,
  contract,
  chainId,
  nonce,
) =>
  borrowEvmKey(context, accountId, (privateKey) =>
    authorize(
      contract,
      chainId,
      nonce,
      privateKey,
      'Refusing to delegate this account to an unrecognised contract.',
    ),
  )

/** A delegate's code can do anything with the account, so only the wallet's own ones are ever signed for. */
export function authorize(
  contract: Hex,
  chainId: number,
  nonce: number,
  privateKey: Uint8Array,
  refusal: string,
): SignedAuthorization {
  if (!TRUSTED_DELEGATES.has(contract.toLowerCase())) throw new UserError(refusal)
  // Chain 0 would mean every chain.
  if (!Number.isSafeInteger(chainId) || chainId <= 0) throw new Error('Bad chain id')
  if (!Number.isSafeInteger(nonce) || nonce < 0) throw new Error('Bad nonce')
  const signature = signDigest(hashAuthorization({ address: contract, chainId, nonce }), privateKey)
  return { address: contract, chainId, nonce, ...signature }
}
