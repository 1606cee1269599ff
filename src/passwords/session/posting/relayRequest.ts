// A request to the relay: signed with the vault's Ed25519 key, so that the relay can ration by vault, and stamped with a
// proof of work, so that new vaults aren't free. Neither protects the items: they are sealed already.

import { ed25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { mail } from '#config/deployment/mail.ts'
import { MAIL_CHAIN_ID } from '#core/mail/mailContract.ts'
import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { pause } from '#lib/pause.ts'
import type { PostItem } from '#passwords/core/BucketClient.ts'
import { MAX_POST_ITEMS } from '#passwords/core/constants.ts'
import { isWhole, newId } from '#passwords/core/formats.ts'
import type { VaultKeys } from '#passwords/core/keys/vaultKeys.ts'

export const RELAY_POW_BITS = 12
export const RELAY_POW_MAX_BITS = 22
const RELAY_POW_DOMAIN = 'kovra/v2/pow'

export interface RelayPostRequest {
  readonly v: 2
  readonly vault: string
  readonly ts: number
  readonly nonce: string
  readonly sig: string
  readonly pow: number
  /** Payloads in base64. */
  readonly items: readonly { readonly bucket: string; readonly payload: string }[]
}

/** Binds a signature to one chain and one contract. */
export function relayDomain(chainId = MAIL_CHAIN_ID, contract: string = mail.contract): string {
  return `monad:${chainId}:${contract.toLowerCase()}`
}

export async function buildRelayPost(
  keys: Pick<VaultKeys, 'sigSecret' | 'sigPublic'>,
  posts: readonly PostItem[],
  { bits, ts, rng, domain }: { bits: number; ts: number; rng: RandomBytes; domain: string },
): Promise<RelayPostRequest> {
  if (posts.length === 0 || posts.length > MAX_POST_ITEMS)
    throw new Error(`post 1–${MAX_POST_ITEMS} items per request`)
  const [vault, nonce] = [bytesToHex(keys.sigPublic.ed), newId(rng)]
  const items = posts.map(({ bucket, payload }) => ({
    bucket: bucket.toLowerCase(),
    payload: bytesToBase64(payload),
  }))
  const lines = [
    'kovra/v2/post',
    domain,
    vault,
    ts,
    nonce,
    ...items.map((item) => `${item.bucket}:${item.payload}`),
  ]
  const message = utf8ToBytes(lines.join('\n'))
  const sig = bytesToHex(ed25519.sign(message, keys.sigSecret.ed))
  return { v: 2, vault, ts, nonce, sig, pow: await solveRelayWork(message, bits), items }
}

/** The first counter whose digest starts with so many zero bits. Runs on the page's thread, in chunks. */
export async function solveRelayWork(
  message: Uint8Array,
  bits: number,
  { chunk = 8192, rest = () => pause(0) } = {},
): Promise<number> {
  if (!isWhole(bits, 0, RELAY_POW_MAX_BITS))
    throw new Error(
      `the relay asked for ${String(bits)} bits of work; the most Kovra solves is ${RELAY_POW_MAX_BITS}`,
    )
  const prefix = sha256.create().update(utf8ToBytes(RELAY_POW_DOMAIN)).update(sha256(message))
  const [counterBytes, digest] = [new Uint8Array(8), new Uint8Array(32)]
  const [counterView, digestView] = [new DataView(counterBytes.buffer), new DataView(digest.buffer)]
  for (let counter = 0; ; counter++) {
    counterView.setBigUint64(0, BigInt(counter))
    prefix.clone().update(counterBytes).digestInto(digest)
    if (Math.clz32(digestView.getUint32(0)) >= bits) return counter
    if (counter % chunk === chunk - 1) await rest()
  }
}
