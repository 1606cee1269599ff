import { getBlock, getBlockNumber } from 'viem/actions'

import { foundByAny } from '#chains/agreed.ts'
import {
  blocksBehind,
  bucketBlockCount,
  envelopePayloadsAt,
  hasReachedDay,
} from '#chains/mail/mailBuckets.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { type BlockMark, markedEnd, withMark } from '#core/mail/blockMarks.ts'
import { allMailTopics, mailDay, mailRecentTopics } from '#core/mail/buckets.ts'
import { mailBundleX25519 } from '#core/mail/mailBundle.ts'
import { MAIL_SCAN_WINDOW, type MailCursors, type MailMarks, cursorsOf } from '#core/mail/mailCursors.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { withLockIfFree } from '#lib/withLock.ts'
import type { ScanPosition } from '#core/mail/mailCursors.ts'
import { type BucketWindow, blocksInOrder } from '#messaging/core/scanPlan.ts'
import { freshMailSettings, identityKey, mailSettings } from '#messaging/identity/mailSettings.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, mailLock, nowSeconds } from '#messaging/Mailer.ts'

import { type Pass, receiveBlock } from './receiveBlock.ts'

/** Blocks whose logs are asked for together. */
const BLOCKS_AT_ONCE = 8

/** What a bucket lists behind the entries that were read. */
interface Unread {
  readonly bucket: Hex
  readonly marks: readonly BlockMark[]
  readonly blocks: readonly bigint[]
}

/** One receive pass; none while another tab makes one. One that fails keeps what it has read, and the next goes on there. */
export async function scanMail(mailer: Mailer): Promise<Pass['found']> {
  const found = { received: 0, requests: 0 }
  try {
    await withLockIfFree(
      mailLock(mailer, 'pass'),
      () => runPass(mailer, found),
      () => undefined,
    )
  } finally {
    if (found.received + found.requests > 0) announceMailActivity()
  }
  return found
}

const NEWEST_BLOCK_EVERY_MS = 4 * 60_000
let newestBlockAt = -Infinity

/** Only its newest block tells that a node has stopped. Until another one is asked, no mail would arrive. */
async function lookAtNewestBlock(): Promise<void> {
  if (Math.abs(Date.now() - newestBlockAt) < NEWEST_BLOCK_EVERY_MS) return
  newestBlockAt = Date.now()
  await getBlock(monadClient()).catch(() => undefined)
}

async function runPass(mailer: Mailer, found: Pass['found']): Promise<void> {
  const { stores, accountId } = mailer
  const rotations = await rotationsInUse(mailer)
  if (rotations.length === 0) return
  await lookAtNewestBlock()
  const now = nowSeconds()
  const today = mailDay(now)
  const lastDay = await stores.loadMailScanDay(accountId)
  // Before the network is asked: days away count from here, even if this first pass fails.
  if (lastDay === null) await stores.saveMailScanDay(accountId, today)
  const stored = { day: lastDay ?? today, cursors: await stores.loadMailCursors(accountId) }
  const firstBlock = await firstBlockOf(mailer, stored)
  const buckets = await bucketsOf(mailer, rotations, stored, now)
  const marks = await stores.loadMailMarks(accountId)
  const unread = await Promise.all(
    buckets.map(async (bucket): Promise<Unread> => {
      const cursor = stored.cursors[bucket] ?? 0
      // A request that was accepted has set the cursor back.
      const read = (marks[bucket] ?? []).filter(({ at }) => at < cursor)
      return { bucket, ...(await blocksBehind(bucket, read, MAIL_SCAN_WINDOW)) }
    }),
  )
  const cursors = { ...stored.cursors, ...cursorsOf(marksOf(unread)) }
  const isQuiet = unread.every(
    ({ bucket, blocks }) => blocks.length === 0 && cursors[bucket] === (stored.cursors[bucket] ?? 0),
  )
  const pass = { mailer, rotations, since: { ...stored, cursors }, firstBlock, found }
  const isComplete = isQuiet || (await readBuckets(pass, unread, marks))
  if (
    isComplete &&
    stored.day !== today &&
    (await isAllRead(accountId, { buckets, today, cursors: await stores.loadMailCursors(accountId) }))
  )
    await stores.saveMailScanDay(accountId, today)
}

/** How long other nodes are left alone once none has answered. */
const SILENCE_MS = 10 * 60_000
const silentAt = new Map<string, number>()

interface Read {
  readonly buckets: readonly Hex[]
  readonly today: number
  readonly cursors: MailCursors
}

/**
 * Whether another node lists no more: buckets of past days aren't looked at again. Only two are asked, unless both are
 * silent, and none beside the person's own: they learn what is read.
 */
async function isAllRead(accountId: string, { buckets, today, cursors }: Read): Promise<boolean> {
  const chain = monadChain()
  if (!(await hasReachedDay(today))) return false
  const others = chain.rpcs.length === 1 ? chain.rpcs : chain.rpcs.slice(1)
  if (Date.now() - (silentAt.get(accountId) ?? -Infinity) < SILENCE_MS) return false
  const listsMore = async (one: ChainDescriptor) => {
    const counts = await Promise.all(buckets.map((bucket) => bucketBlockCount(bucket, one)))
    return counts.some((count, at) => count > (cursors[buckets[at] ?? ''] ?? 0)) || undefined
  }
  for (let at = 0; at < others.length; at += 2) {
    const two = { ...chain, rpcs: others.slice(at, at + 2) }
    const isMore = await foundByAny(two, listsMore).catch(() => 'silent')
    if (isMore !== 'silent') return !isMore
  }
  silentAt.set(accountId, Date.now())
  return false
}

/** After this block, this device answers hellos: another device of the wallet may have answered older ones. */
async function firstBlockOf({ stores, accountId }: Mailer, { cursors }: ScanPosition): Promise<bigint> {
  const stored = await stores.loadMailFirstBlock(accountId)
  if (stored !== null) return stored
  // A device with cursors has read mail before, and answers all of it.
  const isFresh = Object.keys(cursors).length === 0
  const block = isFresh ? await getBlockNumber(monadClient(), { cacheTime: 0 }) : 0n
  await stores.saveMailFirstBlock(accountId, block)
  return block
}

/** Every published identity: a handle, a card or an address that somebody keeps may lead to an earlier one. */
async function rotationsInUse({ stores, accountId }: Mailer): Promise<number[]> {
  const { rotation, onboarded } = await freshMailSettings()
  const published = Array.from({ length: rotation + 1 }, (_, one) => one).filter(
    (one) => identityKey(accountId, one) in onboarded,
  )
  const talks = [...(await stores.loadMailThreads(accountId)), ...(await stores.loadMailRequests(accountId))]
  return [...new Set([...published.toReversed(), ...talks.map((talk) => talk.rotation)])]
}

async function bucketsOf(
  { keyring, accountId }: Mailer,
  rotations: readonly number[],
  since: ScanPosition,
  now: number,
): Promise<Hex[]> {
  if (mailSettings().paranoid) return allMailTopics()
  const own = await Promise.all(rotations.map((rotation) => keyring.mailPublicBundle(accountId, rotation)))
  return [...new Set(own.flatMap(({ bundle }) => mailRecentTopics(mailBundleX25519(bundle), now, since.day)))]
}

/** Whether it read all that the buckets list. */
async function readBuckets(pass: Pass, listed: readonly Unread[], marks: MailMarks): Promise<boolean> {
  const { stores, accountId } = pass.mailer
  // The head before the lists: no list may lack a block that is older than one which is read from another.
  const head = await getBlockNumber(monadClient(), { cacheTime: 0 })
  const windows = await Promise.all(listed.map(windowOf))
  const blocks = blocksInOrder(windows, head)
  const oldest = oldestOwnBlock(pass)
  const reached = marksOf(windows)
  try {
    for (let at = 0; at < blocks.length; at += BLOCKS_AT_ONCE) {
      const batch = blocks.slice(at, at + BLOCKS_AT_ONCE)
      const logs = await Promise.allSettled(
        batch.map(async (one) => (one.block < oldest ? [] : payloadsOf(one))),
      )
      for (const [place, { block, buckets: listing }] of batch.entries()) {
        const read = logs[place]
        if (read?.status !== 'fulfilled') throw read?.reason
        if (read.value.length > 0) await receiveBlock(pass, block, read.value)
        for (const bucket of listing) {
          const before = reached[bucket] ?? []
          reached[bucket] = withMark(before, { at: markedEnd(before), block: String(block) })
        }
      }
    }
  } finally {
    await stores.saveMailMarks(accountId, { ...marks, ...reached })
    await stores.saveMailCursors(accountId, { ...pass.since.cursors, ...cursorsOf(reached) })
  }
  return windows.every(({ blocks: all, isCut }) => !isCut && all.every((block) => block <= head))
}

const marksOf = (unread: readonly Unread[]): Record<string, readonly BlockMark[]> =>
  Object.fromEntries(unread.map(({ bucket, marks }) => [bucket, marks]))

async function windowOf({ bucket, marks, blocks }: Unread): Promise<BucketWindow & Unread> {
  // Again, since the list may have grown, and a node that is behind the first may answer now.
  const unread = await blocksBehind(bucket, marks, MAIL_SCAN_WINDOW)
  const isCut =
    unread.blocks.length === MAIL_SCAN_WINDOW ||
    markedEnd(unread.marks) + unread.blocks.length < markedEnd(marks) + blocks.length
  return { bucket, ...unread, isCut }
}

/** A bucket lists its whole history, but nobody wrote to keys before they were published. */
function oldestOwnBlock({ mailer, rotations }: Pass): bigint {
  const { onboarded } = mailSettings()
  return rotations
    .map((rotation) => BigInt(onboarded[identityKey(mailer.accountId, rotation)] ?? 0))
    .reduce((oldest, block) => (block < oldest ? block : oldest))
}

async function payloadsOf({ block, buckets }: { block: bigint; buckets: readonly Hex[] }): Promise<Hex[]> {
  const lists = await Promise.all(buckets.map((bucket) => envelopePayloadsAt(bucket, block)))
  // A listed block holds a payload: a node that shows none is behind.
  if (lists.some((payloads) => payloads.length === 0)) throw new Error(`No mail logs for block ${block}`)
  return [...new Set(lists.flat())]
}
