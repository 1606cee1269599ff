// Lists of inscriptions, newest first. A cursor is the number of older ones, so pages stay in place while new ones arrive.

import { readContract } from 'viem/actions'

import { monadClient } from '#chains/mail/monadChain.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type InscribedPost, type InscriptionRecord, postFromRecord } from './InscribedPost.ts'
import { inscriptionContract } from './inscriptionContract.ts'

export interface PostPage {
  readonly items: readonly InscribedPost[]
  /** Where the next older page begins; absent at the end. */
  readonly next: number | undefined
}

/** What a list of the contract answers: how long it is, and its entries from a position on, oldest first. */
export interface RecordList {
  readonly count: () => Promise<bigint>
  readonly page: (
    from: bigint,
    limit: bigint,
  ) => Promise<readonly [ids: readonly Hex[], records: readonly InscriptionRecord[]]>
}

export async function readPage({ count, page }: RecordList, n: number, cursor?: number): Promise<PostPage> {
  const end = cursor ?? Number(await count())
  if (end <= 0) return { items: [], next: undefined }
  const from = Math.max(0, end - n)
  const [ids, records] = await page(BigInt(from), BigInt(end - from))
  const items = ids.flatMap((id, at) => {
    const record = records[at]
    return record ? [postFromRecord(id, record)] : []
  })
  // A node that claims more than it can show would be asked for ever.
  return { items: items.toReversed(), next: from > 0 && items.length > 0 ? from : undefined }
}

export const listAllPosts = (n: number, cursor?: number): Promise<PostPage> => readPage(allPosts, n, cursor)

export const listPostsBy = (author: Hex, n: number, cursor?: number): Promise<PostPage> =>
  readPage(postsBy(author), n, cursor)

export const listPostsUnder = (ref: Hex, n: number, cursor?: number): Promise<PostPage> =>
  readPage(postsUnder(ref), n, cursor)

/** Also one that is retracted. */
export async function postById(id: Hex): Promise<InscribedPost | undefined> {
  const record = await readContract(monadClient(), {
    ...inscriptionContract(),
    functionName: 'recordOf',
    args: [id],
  })
  return BigInt(record.author) === 0n ? undefined : postFromRecord(id, record)
}

export async function countUnder(ref: Hex): Promise<number> {
  return Number(await postsUnder(ref).count())
}

const PAGE = 50
/** The most records that are read, since somebody may have written thousands that don't count. */
const MOST_READ = 5000

/** The newest under a ref: at least `wanted` that `counts` accepts, and the rest of their page. */
export async function collectUnder(
  ref: Hex,
  wanted = 200,
  counts: (item: InscribedPost) => boolean = () => true,
): Promise<InscribedPost[]> {
  const found: InscribedPost[] = []
  let read = 0
  let cursor: number | undefined
  do {
    const { items, next } = await listPostsUnder(ref, PAGE, cursor)
    found.push(...items.filter(counts))
    read += items.length
    cursor = next
  } while (cursor !== undefined && found.length < wanted && read < MOST_READ)
  return found
}

const allPosts: RecordList = {
  count: () => readContract(monadClient(), { ...inscriptionContract(), functionName: 'total' }),
  page: (from, limit) =>
    readContract(monadClient(), { ...inscriptionContract(), functionName: 'page', args: [from, limit] }),
}

export const postsBy = (author: Hex): RecordList => ({
  count: () =>
    readContract(monadClient(), { ...inscriptionContract(), functionName: 'countOf', args: [author] }),
  page: (from, limit) =>
    readContract(monadClient(), {
      ...inscriptionContract(),
      functionName: 'pageOf',
      args: [author, from, limit],
    }),
})

export const postsUnder = (ref: Hex): RecordList => ({
  count: () =>
    readContract(monadClient(), { ...inscriptionContract(), functionName: 'countOfRef', args: [ref] }),
  page: (from, limit) =>
    readContract(monadClient(), {
      ...inscriptionContract(),
      functionName: 'pageOfRef',
      args: [ref, from, limit],
    }),
})
