import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import type { HdSecret, Signer, SignerContext } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

import { deriveQuantusAccount, signQuantusExtrinsic } from './quantusModule.ts'

export const quantusAccountInfo: Signer<'quantusAccountInfo'> = (context, accountId) =>
  borrowPhrase(context, accountId, ({ phrase, derivation }) => ({
    address: context.keep(accountId, 'quantus-address', () => addressOf(phrase, derivation), forget),
  }))

export const signQuantusTransfer: Signer<'signQuantusTransfer'> = (context, accountId, request) => {
  const { amountPlanck, period, ...transfer } = request
  if (!Number.isInteger(period) || period < 4 || period > 4096)
    throw new Error('Quantus transfers must be mortal')
  if (amountPlanck <= 0n) throw new UserError('Amount must be positive')
  const description = {
    ...transfer,
    scheme: 'ml-dsa-87',
    amount: String(amountPlanck),
    tip: '0',
    period,
  } as const
  return borrowPhrase(context, accountId, ({ phrase, derivation }) =>
    bytesTo0x(signQuantusExtrinsic(phrase, description, derivation)),
  )
}

function borrowPhrase<Result>(
  context: SignerContext,
  accountId: string,
  work: (secret: HdSecret) => Result,
): Promise<Result> {
  return context.borrow(accountId, (secret) => {
    if (secret.kind !== 'hd') throw new UserError("Imported-key accounts can't hold Quantus")
    return work(secret)
  })
}

function addressOf(phrase: string, derivation: number): string {
  const { address, secretKey } = deriveQuantusAccount(phrase, derivation)
  wipe(secretKey)
  return address
}

/** An address is no secret. */
function forget(): void {}
