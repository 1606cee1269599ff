// Where the keys of an account's hidden balances come from. Changing a line here hides them from their owner.
//
//   m/44'/60'/9003'/a'/0'  version 1     …/1'  versions 2 and 3     a: derivation number

import { CONFIDENTIAL_LABELS, deriveConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { GRUMPKIN_ORDER, grumpkinPublicKey } from '#core/privacy/confidential/grumpkin.ts'
import { bip32Key } from '#keyring/core/bip32.ts'
import type { AccountSecret, Signer } from '#keyring/worker/context.ts'
import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

export const getConfidentialViewCredentials: Signer<'getConfidentialViewCredentials'> = (
  context,
  accountId,
) =>
  context.borrow(accountId, (account) => {
    const source = sourceOf(account, 0, (key) =>
      hkdfSha256(key, { salt: CONFIDENTIAL_LABELS.importedKey, info: 'view/v1', length: 48 }),
    )
    const viewSecret = fromBigEndian(source) % GRUMPKIN_ORDER
    wipe(source)
    const { x, y } = grumpkinPublicKey(viewSecret)
    return { viewSecret: asWord(viewSecret), x: asWord(x), y: asWord(y) }
  })

export const getConfidentialV2Credentials: Signer<'getConfidentialV2Credentials'> = (context, accountId) =>
  context.borrow(accountId, (account) => {
    const source = sourceOf(account, 1, (key) => key)
    const label = account.kind === 'hd' ? CONFIDENTIAL_LABELS.account : CONFIDENTIAL_LABELS.importedKey
    const { secret, tag, kemPublicKey, kemSecret } = deriveConfidentialKeys(source, label)
    const credentials = {
      secret: asWord(secret),
      tag: asWord(tag),
      kemPublicKey: bytesTo0x(kemPublicKey),
      kemX25519: bytesTo0x(kemSecret.x25519),
      kemMlkem: bytesTo0x(kemSecret.mlkem),
    }
    wipe(source, kemSecret.x25519, kemSecret.mlkem)
    return credentials
  })

function sourceOf(
  account: AccountSecret,
  level: number,
  ofImported: (key: Uint8Array) => Uint8Array,
): Uint8Array {
  switch (account.kind) {
    case 'hd':
      return bip32Key(account.seed, `44'/60'/9003'/${account.derivation}'/${level}'`)
    case 'imported-evm':
      return ofImported(account.key)
    case 'imported-solana':
      throw new UserError('This is a Solana-only account — it has no confidential balances')
  }
}

function asWord(value: bigint): Hex {
  return bytesTo0x(toBigEndian(value, 32))
}
