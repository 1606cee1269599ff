// Where an account's mail secrets come from. Changing a line here gives everybody another mail address, or locks them out
// of their conversations. The caller wipes each result.
//
//   mail key    m/44'/60'/9006'/a'/0'/r'     a: derivation number, r: rotation
//   mail seed   m/44'/60'/9006'/a'/1'/r'     the same for both generations, which so share their inbox buckets
//   store key   m/44'/60'/9006'/a'/2'        without a rotation, so that records stay readable after one

import { secp256k1 } from '@noble/curves/secp256k1.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { MAIL_LABEL } from '#core/mail/mailFormat.ts'
import { bip32Key } from '#keyring/core/bip32.ts'
import { relatedKey } from '#keyring/core/relatedKey.ts'
import type { AccountSecret } from '#keyring/worker/context.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { UserError } from '#lib/UserError.ts'

/** The secp256k1 key that pays for mail, so that mail never comes from the wallet's own address. */
export function deriveMailKey(secret: AccountSecret, rotation: number): Uint8Array {
  assertRotation(rotation)
  return derive(secret, 'mail key', `0'/${rotation}'`, (key) =>
    relatedKey(key, `zelvar-mail-key-v1/${rotation}`),
  )
}

/** The 20 bytes of the mail key's address. */
export function mailAddressOf(secret: AccountSecret, rotation: number): Uint8Array {
  const key = deriveMailKey(secret, rotation)
  const address = evmAccountId(secp256k1.getPublicKey(key, false))
  wipe(key)
  return address
}

export function deriveMailSeed(secret: AccountSecret, rotation: number): Uint8Array {
  assertRotation(rotation)
  return derive(secret, 'mail identity', `1'/${rotation}'`, (key) => expandImported(key, `seed/${rotation}`))
}

export function mailStoreKey(secret: AccountSecret): Uint8Array {
  return derive(secret, 'mail store', "2'", (key) => expandImported(key, 'store'))
}

function derive(
  secret: AccountSecret,
  what: string,
  levels: string,
  ofImported: (key: Uint8Array) => Uint8Array,
): Uint8Array {
  switch (secret.kind) {
    case 'hd':
      return bip32Key(secret.seed, `44'/60'/9006'/${secret.derivation}'/${levels}`)
    case 'imported-evm':
      return ofImported(secret.key)
    case 'imported-solana':
      throw new UserError(`This is a Solana-only account — it has no ${what}`)
  }
}

function expandImported(key: Uint8Array, info: string): Uint8Array {
  return hkdfSha256(key, { salt: `${MAIL_LABEL}/imported`, info })
}

/** It becomes part of a derivation path, and must be one hardened level. */
function assertRotation(rotation: number): void {
  if (!Number.isInteger(rotation) || rotation < 0 || rotation >= 2 ** 31) throw new Error('Bad mail rotation')
}
