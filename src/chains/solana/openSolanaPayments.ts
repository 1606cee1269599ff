import { noticeLock } from '#app/session/noticeLock.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import { recordList } from '#lib/recordList.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { BLOCKHASH_LIFETIME_MS } from './blockhashWindow.ts'
import { readSignature } from './solanaSignature.ts'

// Solana has no nonce that keeps a second try apart from the first. So a payment is written down from its broadcast until
// its end is known: whoever closes the sheet or reloads meanwhile and pays the same again is stopped.

interface OpenPayment {
  readonly hash: string
  /** What a repetition would have in common with it: network, payer and recipient, or the coin that is traded. */
  readonly route: string
  readonly atMs: number
}

/** Slow blocks stretch the minute of a blockhash. */
const MAY_LAND_MS = 3 * BLOCKHASH_LIFETIME_MS
const KEEP_MS = 24 * 3_600_000
const WRITE_MS = 1500

const payments = recordList<OpenPayment>({
  key: chainsKeys.openSolanaTransfers,
  keep: 40,
  idOf: ({ hash }) => hash,
  isItem: (value): value is OpenPayment =>
    isRecord(value) && typeof value['hash'] === 'string' && typeof value['atMs'] === 'number',
})

/** Of a payment whose end nobody has seen. "open" can still land; "unknown" can't, but no node says whether it did. */
export type EarlierPayment = 'open' | 'arrived' | 'unknown'

export async function earlierPayment(
  chain: ChainDescriptor,
  route: string,
): Promise<EarlierPayment | undefined> {
  const stored = await payments.read().catch(() => [])
  let found: EarlierPayment | undefined
  for (const one of stored) {
    const ageMs = Math.abs(Date.now() - one.atMs)
    if (one.route !== route || ageMs > KEEP_MS) continue
    const state = await readSignature(chain, one.hash, { searchTransactionHistory: true }).catch(
      () => undefined,
    )
    if (state?.is === 'failed') continue
    const hasArrived = state?.is === 'confirmed'
    if (!hasArrived && ageMs < MAY_LAND_MS) return 'open'
    if (state?.is === 'open' && state.unknownAtSlot !== undefined) continue
    found ??= hasArrived ? 'arrived' : 'unknown'
  }
  return found
}

/** Once the person has been told of them. */
export async function forgetEarlierPayments(route: string): Promise<void> {
  await withTimeout(
    payments.change((all) => all.filter((one) => one.route !== route)),
    WRITE_MS,
  )
}

/** Runs `send` with its payment written down, and reports `recorded` once it is. */
export async function keepWhileOpen(
  route: string,
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Outcome>,
): Promise<Outcome> {
  let own: string | undefined
  let recorded = false
  const write = async (hash: string) => {
    own = hash
    const atMs = Date.now()
    // The review has warned of older ones. A younger one is another tab's, and may still land.
    const stays = (one: OpenPayment) => atMs - one.atMs < (one.route === route ? MAY_LAND_MS : KEEP_MS)
    const written = payments.change((all) => [{ hash, route, atMs }, ...all.filter(stays)])
    recorded = await withTimeout(
      written.then(() => true),
      WRITE_MS,
      false,
    )
  }
  const forget = () =>
    withTimeout(
      payments.change((all) => all.filter(({ hash }) => hash !== own)),
      WRITE_MS,
    )

  const { ended: outcome, wasLocked } = await noticeLock(() =>
    send((progress) => {
      const { step, hash, waitUntil } = progress
      if (step === 'broadcasting' && hash) waitUntil?.(write(hash))
      onProgress(step === 'waiting' ? { ...progress, recorded } : progress)
    }),
  )
  // Nobody has seen it arrive, so the next payment of its route tells of it.
  if (wasLocked && outcome.is === 'done') return outcome
  if (outcome.is !== 'unsure') return forget().then(() => outcome)
  const checkStatus = async () => {
    const settled = await outcome.checkStatus()
    if (settled) await forget()
    return settled
  }
  return { ...outcome, checkStatus }
}
