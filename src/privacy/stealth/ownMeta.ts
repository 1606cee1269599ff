import type { StealthView } from '#core/privacy/stealth/matchAnnouncement.ts'
import type { MetaPostEntry } from '#core/privacy/stealth/stealthRecords.ts'
import {
  STEALTH_SCHEME_HYBRID,
  STEALTH_SCHEME_SECP256K1,
  encodeStealthMeta,
} from '#core/privacy/stealth/stealthSchemes.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import type { StealthAccount } from './StealthAccount.ts'

/** What the page holds of an account's stealth keys: enough to find its payments, not to spend them. */
export interface StealthViewSide {
  readonly view: StealthView
  readonly viewingPublicKey: Uint8Array
  readonly mlkemPublicKey: Uint8Array
  /** False for an imported key, which doesn't publish the hybrid scheme. */
  readonly seedDerived: boolean
}

export async function viewSide({ accountId, keyring }: StealthAccount): Promise<StealthViewSide> {
  const keys = await keyring.getStealthViewCredentials(accountId)
  return {
    view: {
      viewingKey: hexToBytes(keys.viewingKey),
      spendingPublicKey: hexToBytes(keys.spendingPublicKey),
      mlkemSecretKey: hexToBytes(keys.mlkemSecretKey),
    },
    viewingPublicKey: hexToBytes(keys.viewingPublicKey),
    mlkemPublicKey: hexToBytes(keys.mlkemPublicKey),
    seedDerived: keys.seedDerived,
  }
}

/** What the account publishes, the better scheme last. The key ring lets the mail key publish nothing else. */
export function metaEntries({
  view: { spendingPublicKey },
  viewingPublicKey,
  mlkemPublicKey,
  seedDerived,
}: StealthViewSide): MetaPostEntry[] {
  const keys = { spendingPublicKey, viewingPublicKey, mlkem: { publicKey: mlkemPublicKey } }
  const schemes = seedDerived ? [STEALTH_SCHEME_SECP256K1, STEALTH_SCHEME_HYBRID] : [STEALTH_SCHEME_SECP256K1]
  return schemes.map((schemeId) => ({ schemeId, meta: encodeStealthMeta(keys, schemeId) }))
}

/** The best that the account offers. */
export async function myMetaAddress(account: StealthAccount): Promise<MetaPostEntry> {
  const best = metaEntries(await viewSide(account)).at(-1)
  if (!best) throw new Error('an account without a meta-address')
  return best
}
