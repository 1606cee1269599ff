// A lending transaction is written down from its broadcast until its end is on a screen. After a close, a lock, a reload
// or in another tab, the next action asks for it first, so that nobody supplies or borrows twice without knowing.

import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import { DROPPED_AFTER_MS } from '#chains/evm/pendingOutcome.ts'
import { lendingKeys } from '#config/storageKeys/lending.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import type { JobStep } from '#lib/runJob.ts'
import { recordList } from '#lib/recordList.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { lendStepT as t } from './texts.ts'

interface Open {
  readonly hash: Hex
  readonly atMs: number
}

const openOf = (owner: string) =>
  recordList<Open>({
    key: `${lendingKeys.openTransaction}:${owner.toLowerCase()}`,
    keep: 10,
    idOf: ({ hash }) => hash,
    isItem: (item): item is Open => isRecord(item) && typeof item['hash'] === 'string',
  })

/** One that stays is only asked for once more. */
const strike = (owner: string, hash: Hex) =>
  openOf(owner)
    .change((all) => all.filter((one) => one.hash !== hash))
    .catch(() => undefined)

/** Throws while an earlier transaction can still land, and once when it has landed unseen. */
export async function assertNoneOpen(chain: ChainDescriptor, owner: string): Promise<void> {
  for (const { hash, atMs } of await openOf(owner).read()) {
    const { status } = await lookupTxStatus(chain, hash)
    // The nonce of a dropped transaction goes to the next one, so only one of the two can land.
    const isDropped = status === 'missing' && Date.now() - atMs > DROPPED_AFTER_MS
    if (status !== 'success' && status !== 'reverted' && !isDropped)
      throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
    await strike(owner, hash)
    if (status === 'success') throw new UserError(t('earlierLanded'), { code: 'earlier-landed' })
  }
}

export function writtenDown(owner: string, step: JobStep<WithReceipt>): JobStep<WithReceipt> {
  return {
    ...step,
    send: (onProgress, earlier) => keepWrittenDown(owner, onProgress, (told) => step.send(told, earlier)),
  }
}

/** `send` may broadcast several times, as a route does with its fee. */
export async function keepWrittenDown<Ended extends Outcome | undefined>(
  owner: string,
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Ended>,
): Promise<Ended> {
  const sent: Hex[] = []
  const strikeAll = () => Promise.all(sent.map((hash) => strike(owner, hash)))
  const outcome = await send((progress) => {
    if (progress.step === 'broadcasting') {
      const hash = progress.hash as Hex
      sent.push(hash)
      progress.waitUntil?.(openOf(owner).add({ hash, atMs: Date.now() }))
    }
    onProgress(progress)
  })
  if (outcome?.is !== 'unsure') return strikeAll().then(() => outcome)
  const checkStatus = async () => {
    const later = await outcome.checkStatus()
    if (later) await strikeAll()
    return later
  }
  return { ...outcome, checkStatus }
}
