// Where an account's stealth keys come from. Changing a line here hides every private payment that it received.
//
//   m/44'/60'/9004'/a'/0'  spending     …/1'  viewing     …/2'  source of the ML-KEM key     a: derivation number

import { secp256k1 } from '@noble/curves/secp256k1.js'

import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import type { MetaPostEntry } from '#core/privacy/stealth/stealthRecords.ts'
import {
  STEALTH_SCHEME_HYBRID,
  STEALTH_SCHEME_SECP256K1,
  type StealthPublicKeys,
  encodeStealthMeta,
} from '#core/privacy/stealth/stealthSchemes.ts'
import { bip32Key } from '#keyring/core/bip32.ts'
import type { AccountSecret } from '#keyring/worker/context.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { nonZeroScalar } from '#lib/crypto/nonZeroScalar.ts'
import { UserError } from '#lib/UserError.ts'

export interface StealthKeys extends StealthPublicKeys {
  spendingKey: Uint8Array
  viewingKey: Uint8Array
  mlkem: { publicKey: Uint8Array; secretKey: Uint8Array }
}

const SALT = 'ZELVAR-MOBRISK-d6'

/** The secrets are wiped when `work` returns. */
export function withStealthKeys<Result>(secret: AccountSecret, work: (keys: StealthKeys) => Result): Result {
  const keys = stealthKeys(secret)
  try {
    return work(keys)
  } finally {
    wipe(keys.spendingKey, keys.viewingKey, keys.mlkem.secretKey)
  }
}

/**
 * What the account publishes. An imported key offers no hybrid scheme: a quantum computer that recovers the key from its
 * public half would get the ML-KEM secret with it.
 */
export function ownStealthMeta(secret: AccountSecret): MetaPostEntry[] {
  const schemes =
    secret.kind === 'hd' ? [STEALTH_SCHEME_SECP256K1, STEALTH_SCHEME_HYBRID] : [STEALTH_SCHEME_SECP256K1]
  return withStealthKeys(secret, (keys) =>
    schemes.map((schemeId) => ({ schemeId, meta: encodeStealthMeta(keys, schemeId) })),
  )
}

function stealthKeys(secret: AccountSecret): StealthKeys {
  const { spendingKey, viewingKey, kemSource } = sourcesOf(secret)
  const kemSeed = hkdfSha256(kemSource, { salt: SALT, info: 'ml-kem-1024', length: KEM_MLKEM1024.seedBytes })
  const mlkem = KEM_MLKEM1024.keygen(kemSeed)
  wipe(kemSource, kemSeed)
  return {
    spendingKey,
    viewingKey,
    spendingPublicKey: secp256k1.getPublicKey(spendingKey, true),
    viewingPublicKey: secp256k1.getPublicKey(viewingKey, true),
    mlkem,
  }
}

function sourcesOf(secret: AccountSecret): Record<'spendingKey' | 'viewingKey' | 'kemSource', Uint8Array> {
  switch (secret.kind) {
    case 'hd': {
      const child = (level: number) => bip32Key(secret.seed, `44'/60'/9004'/${secret.derivation}'/${level}'`)
      return { spendingKey: child(0), viewingKey: child(1), kemSource: child(2) }
    }
    case 'imported-evm': {
      const expand = (info: string) => hkdfSha256(secret.key, { salt: `${SALT}/outsider`, info, length: 48 })
      const key = (info: string) => toBigEndian(nonZeroScalar(expand(info), secp256k1.Point.Fn.ORDER), 32)
      return { spendingKey: key('spending'), viewingKey: key('viewing'), kemSource: expand('ml-kem') }
    }
    case 'imported-solana':
      throw new UserError('This is a Solana-only account — it has no stealth addresses')
  }
}
