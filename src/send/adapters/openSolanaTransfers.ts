import { Declined } from '#app/ui/flow/flow.ts'
import { BLOCKHASH_LIFETIME_MS } from '#chains/solana/blockhashWindow.ts'
import { readSignature } from '#chains/solana/solanaSignature.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import { recordList } from '#lib/recordList.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { transferT as t } from './texts.ts'
import type { Payment, TransferNote } from './transferAdapter.ts'

// Solana has no nonce that keeps a second try apart from the first. So a transfer is written down from its broadcast until
// its end is known: whoever closes the sheet or reloads meanwhile and pays the same address again is stopped.

interface OpenTransfer {
  readonly hash: string
  readonly route: string
  readonly atMs: number
}

/** Slow blocks stretch the minute of a blockhash. */
const MAY_LAND_MS = 3 * BLOCKHASH_LIFETIME_MS
const KEEP_MS = 24 * 3_600_000
const WRITE_MS = 1500

const transfers = recordList<OpenTransfer>({
  key: chainsKeys.openSolanaTransfers,
  keep: 40,
  idOf: ({ hash }) => hash,
  isItem: (value): value is OpenTransfer =>
    isRecord(value) && typeof value['hash'] === 'string' && typeof value['atMs'] === 'number',
})

const routeOf = ({ chain, account, to }: Payment) => `${chain.id} ${account.solanaAddress} ${to}`

/** Declines while an earlier transfer to this address can still land, and warns of one whose end nobody has seen. */
export async function checkOpenTransfers(payment: Payment): Promise<TransferNote[] | Declined> {
  const stored = await transfers.read().catch(() => [])
  const notes: TransferNote[] = []
  for (const { hash, route, atMs } of stored) {
    const ageMs = Date.now() - atMs
    if (route !== routeOf(payment) || Math.abs(ageMs) > KEEP_MS) continue
    const state = await readSignature(payment.chain, hash, { searchTransactionHistory: true }).catch(
      () => undefined,
    )
    if (state?.is === 'failed') continue
    const hasArrived = state?.is === 'confirmed'
    if (!hasArrived && Math.abs(ageMs) < MAY_LAND_MS) return new Declined(t('plan.earlierOpen'))
    if (state?.is === 'open' && state.unknownAtSlot !== undefined) continue
    const message = t(hasArrived ? 'note.earlierArrived' : 'note.earlierUnknown')
    notes.push({ level: 'warn', code: 'earlier-payment', message })
  }
  return notes.slice(0, 1)
}

/** Runs `send` with its transfer written down. The person may leave once it is. */
export async function keepWhileOpen(
  payment: Payment,
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Outcome>,
): Promise<Outcome> {
  const route = routeOf(payment)
  let own: string | undefined
  let recorded = false
  const write = async (hash: string) => {
    own = hash
    const atMs = Date.now()
    // The review has warned of older ones. A younger one is another tab's, and may still land.
    const stays = (one: OpenTransfer) => atMs - one.atMs < (one.route === route ? MAY_LAND_MS : KEEP_MS)
    const written = transfers.change((all) => [{ hash, route, atMs }, ...all.filter(stays)])
    recorded = await withTimeout(
      written.then(() => true),
      WRITE_MS,
      false,
    )
  }
  const forget = () =>
    withTimeout(
      transfers.change((all) => all.filter(({ hash }) => hash !== own)),
      WRITE_MS,
    )

  const outcome = await send((progress) => {
    const { step, hash, waitUntil } = progress
    if (step === 'broadcasting' && hash) waitUntil?.(write(hash))
    onProgress(step === 'waiting' ? { ...progress, recorded } : progress)
  })
  if (outcome.is !== 'unsure') return forget().then(() => outcome)
  const checkStatus = async () => {
    const settled = await outcome.checkStatus()
    if (settled) await forget()
    return settled
  }
  return { ...outcome, checkStatus }
}
