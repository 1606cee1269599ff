// Posts with files whose upload hasn't ended: only the same bytes go on with what was paid for. Sealed under a key that
// can't be taken out of this browser.

import { readContract } from 'viem/actions'

import { agreed } from '#chains/agreed.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { readPostHeader } from '#core/social/post/postBlob.ts'
import type { PostManifest } from '#core/social/post/postManifest.ts'
import { deviceKey, storedDeviceKey } from '#lib/deviceKey.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { createKvStore, isStoreFull } from '#lib/kvStore.ts'
import { isLockHeld } from '#lib/withLock.ts'

import type { ChunkPlan } from './chunks.ts'
import { inscriptionContract, postIdOf } from './inscriptionContract.ts'

/** Where a post is written, and by whom. */
export interface PostPlace {
  readonly id: Hex
  readonly accountId: string
  readonly persona: number
  readonly author: Hex
  readonly kind: number
  readonly ref: Hex
  /** The person wants it in the second place too. */
  readonly copies?: boolean
}

export interface UnfinishedPost extends PostPlace {
  readonly root: Hex
  /** Of each part, in bytes. */
  readonly sizes: readonly number[]
  readonly manifest: PostManifest
}

export interface WithStored extends UnfinishedPost {
  /** For each part whether it is on chain; nothing when no node says. */
  readonly stored: readonly boolean[] | undefined
  /** Somebody uploads it right now, maybe another tab. */
  readonly isRunning: boolean
}

interface Sealed {
  readonly iv: Uint8Array<ArrayBuffer>
  readonly ct: ArrayBuffer
}

const KEY = 'key'
const records = createKvStore(socialKeys.unfinished, 'k')
/** A random name, since an id is public once the post is. */
const headOf = (name: string) => `head ${name}`
const blobOf = (name: string) => `blob ${name}`

/** Held by whoever uploads the post, in any tab. */
export const uploadLock = (id: Hex): string => `zelvar-upload-${id}`

/** What the chain has of a post. */
export async function readStored(
  author: Hex,
  root: Hex,
  total: number,
): Promise<{ isPublished: boolean; stored: readonly boolean[] }> {
  const id = postIdOf(author, root)
  const [isPublished, stored] = await Promise.all([
    isRecorded(monadClient(), id),
    partsAt(monadClient(), author, root, total),
  ])
  return { isPublished: isPublished && (await isAgreed(id)), stored }
}

const partsAt = (client: EvmClient, ...args: readonly [author: Hex, root: Hex, total: number]) =>
  readContract(client, { ...inscriptionContract(), functionName: 'storedMask', args })

/** Before parts are paid for: one that a node doesn't know of would be paid for again. */
export async function agreedParts(author: Hex, root: Hex, total: number): Promise<readonly boolean[]> {
  return agreed(monadChain(), (one) => partsAt(evmClient(one), author, root, total), {
    same: (one, other) => one.join() === other.join(),
    ifSplit: (answers) => Array.from({ length: total }, (_, at) => answers.some((parts) => parts[at])),
  })
}

async function isRecorded(client: EvmClient, id: Hex): Promise<boolean> {
  const record = await readContract(client, {
    ...inscriptionContract(),
    functionName: 'recordOf',
    args: [id],
  })
  return BigInt(record.author) !== 0n
}

/** What is published is forgotten here, so no single node is believed. */
async function isAgreed(id: Hex): Promise<boolean> {
  const ask = (one: ChainDescriptor) => isRecorded(evmClient(one), id)
  return agreed(monadChain(), ask).catch(() => false)
}

/**
 * Before the first part is paid for. Tells whether it was kept before. Throws only for one of several parts on a full
 * device: those on chain would be lost with the page.
 */
export async function keepUnfinished(
  place: PostPlace,
  { root, chunks }: ChunkPlan,
  blob: Uint8Array,
): Promise<boolean> {
  let kept: Awaited<ReturnType<typeof find>>
  try {
    const key = await deviceKey(records, KEY)
    if (!key) return false
    kept = await find(place.id)
    if (kept && kept.post.copies === place.copies) return true
    const name = kept?.name ?? crypto.randomUUID()
    const { manifest } = readPostHeader(blob)
    const sizes = chunks.map(({ length }) => length)
    const post: UnfinishedPost = { ...place, root, sizes, manifest }
    if (!kept) await records.set(blobOf(name), await seal(key, blob))
    await records.set(headOf(name), { name, ...(await seal(key, utf8ToBytes(JSON.stringify(post)))) })
  } catch (error) {
    if (!kept && chunks.length > 1 && isStoreFull(error)) throw error
  }
  return kept !== undefined
}

export const hasUnfinished = async (): Promise<boolean> => (await records.all(headOf(''))).length > 0

export async function forgetUnfinished(id: Hex): Promise<void> {
  const found = await find(id).catch(() => undefined)
  if (found) await Promise.allSettled([headOf, blobOf].map((of) => records.del(of(found.name))))
}

/** Of one account. One that landed while nobody was there to hear of it is handed to `onLanded`, once. */
export async function listUnfinished(
  accountId: string,
  onLanded?: (post: UnfinishedPost) => void,
): Promise<WithStored[]> {
  const own = (await readHeads()).flatMap(({ post }) => (post.accountId === accountId ? [post] : []))
  const looked = own.map(async (post): Promise<WithStored[]> => {
    const isRunning = await isLockHeld(uploadLock(post.id))
    const found = await readStored(post.author, post.root, post.sizes.length).catch(() => undefined)
    if (!found?.isPublished || isRunning) return [{ ...post, stored: found?.stored, isRunning }]
    onLanded?.(post)
    await forgetUnfinished(post.id)
    return []
  })
  return (await Promise.all(looked)).flat()
}

/** Its bytes. */
export async function readUnfinished(id: Hex): Promise<Uint8Array> {
  const [key, found] = await Promise.all([storedDeviceKey(records, KEY), find(id)])
  if (!key || !found) throw new Error('This post is no longer kept')
  return unseal(key, (await records.get(blobOf(found.name))) as Sealed)
}

/** Whether one with these words is kept for that place. Never throws. */
export async function isBegun(accountId: string, ref: Hex, text: string): Promise<boolean> {
  const heads = await readHeads().catch(() => [])
  return heads.some(({ post }) => {
    return post.accountId === accountId && post.ref === ref && post.manifest.text === text
  })
}

const find = async (id: Hex) => (await readHeads()).find(({ post }) => post.id === id)

async function readHeads(): Promise<{ name: string; post: UnfinishedPost }[]> {
  const key = await storedDeviceKey(records, KEY)
  if (!key) return []
  const heads = (await records.all(headOf(''))) as (Sealed & { name: string })[]
  const read = heads.map(async ({ name, ...sealed }) => ({
    name,
    post: JSON.parse(bytesToUtf8(await unseal(key, sealed))) as UnfinishedPost,
  }))
  return Promise.all(read)
}

async function seal(key: CryptoKey, bytes: Uint8Array): Promise<Sealed> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  return { iv, ct: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, Uint8Array.from(bytes)) }
}

async function unseal(key: CryptoKey, { iv, ct }: Sealed): Promise<Uint8Array> {
  return new Uint8Array(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, ct))
}
