import { getBlockNumber } from 'viem/actions'

import { bucketBlockCount, bucketBlocks, envelopePayloadsAt } from '#chains/mail/mailBuckets.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import { allMailTopics, mailDay, mailRecentTopics } from '#core/mail/buckets.ts'
import { mailBundleX25519 } from '#core/mail/mailBundle.ts'
import { type MailCursors, mailScanWindow, mergeMailCursors } from '#core/mail/mailCursors.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { withLockIfFree } from '#lib/withLock.ts'
import { type BucketWindow, type ScanPosition, blocksInOrder } from '#messaging/core/scanPlan.ts'
import { freshMailSettings, identityKey, mailSettings } from '#messaging/identity/mailSettings.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, mailLock, nowSeconds } from '#messaging/Mailer.ts'

import { type Pass, receiveBlock } from './receiveBlock.ts'

/** Blocks whose logs are asked for together. */
const BLOCKS_AT_ONCE = 8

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

async function runPass(mailer: Mailer, found: Pass['found']): Promise<void> {
  const { stores, accountId } = mailer
  const rotations = await rotationsInUse(mailer)
  if (rotations.length === 0) return
  const now = nowSeconds()
  const today = mailDay(now)
  const lastDay = await stores.loadMailScanDay(accountId)
  // Before the network is asked: days away count from here, even if this first pass fails.
  if (lastDay === null) await stores.saveMailScanDay(accountId, today)
  const since = { day: lastDay ?? today, cursors: await stores.loadMailCursors(accountId) }
  const firstBlock = await firstBlockOf(mailer, since)
  const buckets = await bucketsOf(mailer, rotations, since, now)
  const counts = await Promise.all(buckets.map((bucket) => bucketBlockCount(bucket)))
  const isQuiet = buckets.every((bucket, at) => !mailScanWindow(since.cursors[bucket] ?? 0, counts[at] ?? 0))
  const isComplete =
    isQuiet || (await readBuckets({ mailer, rotations, since, firstBlock, found }, buckets, counts))
  if (isComplete && since.day !== today) await stores.saveMailScanDay(accountId, today)
}

/** Another device of the wallet may have answered whatever is older. */
async function firstBlockOf({ stores, accountId }: Mailer, { cursors }: ScanPosition): Promise<bigint> {
  const stored = await stores.loadMailFirstBlock(accountId)
  if (stored !== null) return stored
  // One that has read mail has been there for long.
  const isFresh = Object.keys(cursors).length === 0
  const block = isFresh ? await getBlockNumber(monadClient(), { cacheTime: 0 }) : 0n
  await stores.saveMailFirstBlock(accountId, block)
  return block
}

/**
 * Every identity that the account has published: a handle, a card or an address that somebody keeps may lead to an earlier
 * one. A conversation also names its own.
 */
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
async function readBuckets(pass: Pass, buckets: readonly Hex[], counts: readonly number[]): Promise<boolean> {
  const { stores, accountId } = pass.mailer
  const { cursors } = pass.since
  // The head before the lists: no list may lack a block that is older than one which is read from another.
  const head = await getBlockNumber(monadClient(), { cacheTime: 0 })
  const windows = await Promise.all(buckets.map((bucket, at) => windowOf(bucket, cursors, counts[at] ?? 0)))
  const blocks = blocksInOrder(windows, head)
  const oldest = oldestOwnBlock(pass)
  const reached: Record<string, number> = {}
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
        for (const bucket of listing) reached[bucket] = (reached[bucket] ?? cursors[bucket] ?? 0) + 1
      }
    }
  } finally {
    await stores.saveMailCursors(accountId, mergeMailCursors(cursors, reached))
  }
  return windows.every(({ blocks: listed, isCut }) => !isCut && listed.every((block) => block <= head))
}

async function windowOf(bucket: Hex, cursors: MailCursors, count: number): Promise<BucketWindow> {
  const from = cursors[bucket] ?? 0
  // A whole window, since the list may have grown after it was counted.
  const limit = mailScanWindow(from, Infinity)?.limit ?? 0
  const blocks = await bucketBlocks(bucket, from, limit)
  return { bucket, blocks, isCut: blocks.length === limit || from + blocks.length < count }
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
