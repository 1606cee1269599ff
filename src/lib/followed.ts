import { type Failure, type OnProgress, type Progress, report } from './outcome.ts'
import type { Deal } from './terms.ts'

type Ended =
  | { readonly is: 'done'; readonly hash?: string | undefined; readonly deal?: Deal | undefined }
  | Failure<unknown>

export interface Follower {
  /** Runs before each broadcast, which waits for it. If it rejects, nothing is sent. */
  readonly before?: (progress: Progress & { readonly step: 'broadcasting' }) => Promise<unknown>
  /** Runs once, when the end is known: now, or when `checkStatus` finds it. */
  readonly after?: (end: Exclude<Ended, { is: 'unsure' }>, found: 'now' | 'later') => Promise<unknown>
}

/** Runs a pipeline with something that has to be written down before its broadcast and again at its end. */
export async function followed<Outcome extends Ended>(
  send: (onProgress: OnProgress) => Promise<Outcome>,
  onProgress: OnProgress | undefined,
  { before, after }: Follower,
): Promise<Outcome> {
  let told: Promise<unknown> | undefined
  const settle = async (outcome: Ended, found: 'now' | 'later') => {
    if (outcome.is !== 'unsure') await (told ??= after?.(outcome, found) ?? Promise.resolve())
  }
  const outcome = await send((progress) => {
    if (progress.step === 'broadcasting' && (progress.hash ?? progress.operation) !== undefined)
      progress.waitUntil?.(Promise.resolve(before?.({ ...progress, step: 'broadcasting' })))
    report(onProgress, progress)
  })
  await settle(outcome, 'now')
  if (outcome.is !== 'unsure') return outcome
  const checkStatus = async () => {
    const later = await outcome.checkStatus()
    if (later) await settle(later as Ended, 'later')
    return later
  }
  return { ...outcome, checkStatus }
}
