// A meta-address lies in the ERC-6538 registry and in a bucket of the mail contract, where only the owner's own posts
// count. Both are a node's answers: `resolveStealth` has several asked.

import { getTransaction, readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { hasCode } from '#chains/evm/hasCode.ts'
import { bucketBlockCount, bucketBlocks, envelopesAt } from '#chains/mail/mailBuckets.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isMailContract } from '#core/mail/mailContract.ts'
import { STEALTH_REGISTRY_ABI } from '#core/privacy/stealth/stealthContracts.ts'
import { type MetaPostEntry, decodeMetaPost, stealthMetaTopic } from '#core/privacy/stealth/stealthRecords.ts'
import {
  STEALTH_SCHEME_HYBRID,
  STEALTH_SCHEME_SECP256K1,
  encodeStealthMeta,
} from '#core/privacy/stealth/stealthSchemes.ts'
import { STEALTH_REGISTRY_ADDRESS } from '#core/privacy/stealthRegistry.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'

import { type StealthMeta, parseStealthMeta } from './core/parseStealthMeta.ts'

export interface PublishedMeta {
  readonly scheme: bigint
  readonly meta: StealthMeta
}

/** As it was published. */
export function metaBytes({ scheme, meta }: PublishedMeta): Uint8Array {
  const { mlkemPublicKey: publicKey = new Uint8Array() } = meta
  return encodeStealthMeta({ ...meta, mlkem: { publicKey } }, scheme)
}

/** The better scheme first. */
const SCHEMES = [STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1]

export async function lookupRegistryMeta(owner: Hex, chain = monadChain()): Promise<PublishedMeta | null> {
  if (!(await hasCode(evmClient(chain), STEALTH_REGISTRY_ADDRESS))) return null
  const registered = await Promise.all(
    SCHEMES.map(async (scheme) => ({ scheme, meta: await registeredMeta(owner, scheme, chain) })),
  )
  return firstPayable(registered)
}

export function registeredMeta(owner: Hex, scheme: bigint, chain = monadChain()): Promise<Hex> {
  return readContract(evmClient(chain), {
    address: STEALTH_REGISTRY_ADDRESS,
    abi: STEALTH_REGISTRY_ABI,
    functionName: 'stealthMetaAddressOf',
    args: [owner, scheme],
  })
}

// Anybody can fill the bucket, so the search gives up at some point.
const PAGE = 64
const MOST_BLOCKS = 4096
const MOST_POSTS = 256
/** Copies of the owner's own post, so that nobody can hide it behind them. */
const MOST_COPIES = 4

/** The newest that the owner has posted. What can't be read is passed over, but only a whole search finds nothing. */
export async function lookupPostedMeta(owner: Hex, chain = monadChain()): Promise<PublishedMeta | null> {
  const copies = new Map<string, number>()
  let posts = 0
  let unread: unknown
  const passOver = (error: unknown) => {
    unread ??= error
    return undefined
  }
  for await (const block of newestBlocks(stealthMetaTopic(owner), chain)) {
    const envelopes = (await envelopesAt(stealthMetaTopic(owner), block, chain).catch(passOver)) ?? []
    for (const { payload, txHash } of envelopes.toReversed()) {
      const entries = decodeMetaPost(hexToBytes(payload))
      const copy = payload.toLowerCase()
      const seen = copies.get(copy) ?? 0
      if (!entries || seen === MOST_COPIES) continue
      copies.set(copy, seen + 1)
      if (++posts > MOST_POSTS) return null
      const isOwn = await isFrom(owner, txHash, chain).catch(passOver)
      const found = isOwn ? firstPayable(byScheme(entries)) : null
      if (found) return found
    }
  }
  if (unread) throw unread
  return null
}

async function* newestBlocks(bucket: Hex, chain: ChainDescriptor): AsyncGenerator<bigint> {
  const count = await bucketBlockCount(bucket, chain)
  for (let end = count; end > 0 && end > count - MOST_BLOCKS; end -= PAGE) {
    const start = Math.max(0, end - PAGE)
    yield* (await bucketBlocks(bucket, start, end - start, chain)).toReversed()
  }
}

const byScheme = (entries: readonly MetaPostEntry[]) =>
  SCHEMES.flatMap((scheme) =>
    entries
      .filter(({ schemeId }) => schemeId === scheme)
      .map(({ meta }) => ({ scheme, meta: bytesTo0x(meta) })),
  )

function firstPayable(candidates: readonly { scheme: bigint; meta: Hex }[]): PublishedMeta | null {
  for (const { scheme, meta } of candidates) {
    const parsed = attempt(() => parseStealthMeta(meta, scheme))
    if (parsed) return { scheme, meta: parsed }
  }
  return null
}

async function isFrom(owner: Hex, hash: Hex, chain: ChainDescriptor): Promise<boolean> {
  const { from, to } = await getTransaction(evmClient(chain), { hash })
  return from.toLowerCase() === owner.toLowerCase() && isMailContract(to)
}
