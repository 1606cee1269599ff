import { secp256k1 } from '@noble/curves/secp256k1.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { PERSONA_SLOTS, WALLET_PERSONA } from '#core/social/limits.ts'
import type { PlainTransaction } from '#core/social/transactionFields.ts'
import { bip32Key } from '#keyring/core/bip32.ts'
import { relatedKey } from '#keyring/core/relatedKey.ts'
import { signTransactionWith } from '#keyring/evm/signEvmTransaction.ts'
import { signMessageWith } from '#keyring/evm/signPersonalMessage.ts'
import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { AccountSecret, SignerContext } from '#keyring/worker/context.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

interface PersonaSigner {
  address(): Hex
  sign(transaction: PlainTransaction): Hex
  signText(text: string): Hex
}

/** Lends a persona's signer. Its key is wiped when `work` returns, so `work` must not wait for anything. */
export function personaAccount<Result>(
  context: SignerContext,
  accountId: string,
  persona: number,
  work: (signer: PersonaSigner) => Result,
): Promise<Result> {
  if (persona === WALLET_PERSONA) return borrowEvmKey(context, accountId, (key) => work(signerOf(key)))
  return context.borrow(accountId, (secret) => {
    const key = personaKey(secret, persona)
    try {
      return work(signerOf(key))
    } finally {
      wipe(key)
    }
  })
}

export function signAs(
  context: SignerContext,
  accountId: string,
  persona: number,
  transaction: PlainTransaction,
): Promise<Hex> {
  return personaAccount(context, accountId, persona, (signer) => signer.sign(transaction))
}

/** Every level is hardened, so that no public key links a persona to the wallet or to another persona. */
function personaKey(secret: AccountSecret, persona: number): Uint8Array {
  if (!Number.isInteger(persona) || persona < 0 || persona >= PERSONA_SLOTS)
    throw new UserError('This account has no such persona.')
  switch (secret.kind) {
    case 'hd':
      return bip32Key(secret.seed, `44'/60'/9002'/${secret.derivation}'/${persona}'`)
    case 'imported-evm':
      return relatedKey(secret.key, `zelvar-social-persona-v1/${persona}`)
    case 'imported-solana':
      throw new UserError('This is a Solana-only account — it has no social persona')
  }
}

function signerOf(key: Uint8Array): PersonaSigner {
  return {
    address: () => evmAddress(evmAccountId(secp256k1.getPublicKey(key, false))),
    sign: (transaction) => signTransactionWith(transaction, key),
    signText: (text) => signMessageWith(utf8ToBytes(text), key),
  }
}
