// Each announcement is tried with the viewing keys. A run is short, and the next goes on where it stopped, down to the
// envelope inside a block.

import { blocksBehind, bucketBlockCount, envelopesAt } from '#chains/mail/mailBuckets.ts'
import { markedEnd, withMark } from '#core/mail/blockMarks.ts'
import type { StealthView } from '#core/privacy/stealth/matchAnnouncement.ts'
import { STEALTH_ANNOUNCEMENTS_TOPIC } from '#core/privacy/stealth/stealthRecords.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { pause } from '#lib/pause.ts'

import { type FoundStealthPayment, type ScanProgress, withProgress } from './core/scanState.ts'
import { type Envelope, matchEnvelopes } from './matchEnvelopes.ts'
import { viewSide } from './ownMeta.ts'
import { loadScanState, updateScanState } from './scanStore.ts'
import type { StealthAccount } from './StealthAccount.ts'

const RUN_MS = 15_000
const QUARANTINE_MS = 5000
const PAGE = 256
/** Blocks that are read while others are matched. */
const READ_AHEAD = 4
const TRIES = 3
const RETRY_MS = 400

type Reached = (done: number, total: number) => void

interface Run {
  readonly found: Promise<readonly FoundStealthPayment[]>
  readonly listeners: Set<Reached>
}

const running = new Map<string, Run>()

/**
 * A second call for the account joins the first. Two tabs may scan at once: nothing found is lost. `onProgress` is told
 * how many blocks are done, and of how many; at the end always.
 */
export function syncStealth(
  account: StealthAccount,
  onProgress?: Reached,
): Promise<readonly FoundStealthPayment[]> {
  const { accountId } = account
  const run = running.get(accountId) ?? start(account)
  if (onProgress) run.listeners.add(onProgress)
  return run.found
}

/** The next search begins with the first announcement. What was found stays. */
export async function searchFromStart(account: StealthAccount): Promise<void> {
  // A run that is under way would save how far it came.
  await running.get(account.accountId)?.found.catch(() => undefined)
  await updateScanState(account, ({ found }) => ({ cursor: 0, marks: [], found }))
}

function start(account: StealthAccount): Run {
  const { accountId } = account
  const listeners = new Set<Reached>()
  const tell: Reached = (done, total) => {
    for (const listener of listeners) listener(done, total)
  }
  const run = { listeners, found: scan(account, tell).finally(() => running.delete(accountId)) }
  running.set(accountId, run)
  return run
}

async function scan(account: StealthAccount, onProgress: Reached): Promise<readonly FoundStealthPayment[]> {
  const { view } = await viewSide(account)
  try {
    return await scanWith(view, account, onProgress)
  } finally {
    wipe(view.viewingKey, view.mlkemSecretKey)
  }
}

async function scanWith(
  view: StealthView,
  account: StealthAccount,
  onProgress: Reached,
): Promise<readonly FoundStealthPayment[]> {
  const startedAt = Date.now()
  const isOver = () => Date.now() - startedAt >= RUN_MS
  const state = await loadScanState(account)
  const known = new Set(state.found.map(({ stealthAddress }) => stealthAddress))
  const found: FoundStealthPayment[] = []
  /** Returns the envelope to go on with, or nothing once all are done. */
  const search = async (block: bigint, envelopes: readonly Envelope[], from: number) => {
    const { payments, stoppedAt } = await matchEnvelopes(view, block, envelopes, from, isOver)
    for (const payment of payments) {
      if (known.has(payment.stealthAddress)) continue
      known.add(payment.stealthAddress)
      found.push(payment)
    }
    return stoppedAt
  }

  const quarantine = new Set(state.quarantine)
  for (const block of state.quarantine ?? []) {
    if (Date.now() - startedAt >= QUARANTINE_MS) break
    const envelopes = await readAnnouncementBlock(BigInt(block), 1)
    quarantine.delete(block)
    // At the end of the line, so that one dead block doesn't hold up the others.
    if (!envelopes || (await search(BigInt(block), envelopes, 0)) !== undefined) quarantine.add(block)
  }

  const count = await bucketBlockCount(STEALTH_ANNOUNCEMENTS_TOPIC)
  let { logOffset = 0, marks = [] } = state
  let cursor = markedEnd(marks)
  const save = () => {
    const progress: ScanProgress = {
      cursor,
      marks,
      ...(logOffset > 0 && { logOffset }),
      quarantine: [...quarantine],
    }
    return updateScanState(account, (stored) => withProgress(stored, progress, found))
  }

  let isStopped = false
  while (!isStopped && !isOver()) {
    const { marks: standing, blocks } = await blocksBehind(STEALTH_ANNOUNCEMENTS_TOPIC, marks, PAGE)
    if (standing.length < marks.length) {
      marks = standing
      cursor = markedEnd(marks)
      logOffset = 0
      const last = BigInt(marks.at(-1)?.block ?? -1)
      for (const block of quarantine) if (BigInt(block) > last) quarantine.delete(block)
    }
    if (blocks.length === 0) break
    for await (const { block, envelopes } of readAhead(blocks)) {
      const stoppedAt = envelopes && (await search(block, envelopes, logOffset))
      if (stoppedAt !== undefined) {
        logOffset = stoppedAt
        isStopped = true
        break
      }
      if (!envelopes) quarantine.add(String(block))
      marks = withMark(marks, { at: cursor, block: String(block) })
      cursor += 1
      logOffset = 0
      await pause(0)
      isStopped = isOver()
      if (isStopped) break
    }
    onProgress(cursor, Math.max(cursor, count))
    await save()
  }
  // Slow nodes can use up the time before the first block.
  onProgress(cursor, Math.max(cursor, count))
  await save()
  return found
}

/** In order, a few at a time. */
async function* readAhead(
  blocks: readonly bigint[],
): AsyncGenerator<{ block: bigint; envelopes: readonly Envelope[] | undefined }> {
  const reading: Promise<readonly Envelope[] | undefined>[] = []
  for (const [at, block] of blocks.entries()) {
    while (reading.length < Math.min(at + READ_AHEAD, blocks.length))
      reading.push(readAnnouncementBlock(blocks[reading.length] as bigint, TRIES))
    yield { block, envelopes: await reading[at] }
  }
}

/** The list names only blocks with announcements, so an empty answer comes from a node that has lost them. Never throws. */
async function readAnnouncementBlock(block: bigint, tries: number): Promise<readonly Envelope[] | undefined> {
  for (let tried = 1; tried <= tries; tried++) {
    const envelopes = await envelopesAt(STEALTH_ANNOUNCEMENTS_TOPIC, block).catch(() => [])
    if (envelopes.length > 0) return envelopes
    await pause(RETRY_MS * tried)
  }
  return undefined
}
