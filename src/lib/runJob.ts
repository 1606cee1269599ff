import {
  type Done,
  type OnProgress,
  type Outcome,
  type PartlyDone,
  type Reverted,
  type Settled,
  type StepProgress,
  type Unsent,
  type Unsure,
  report,
  unsent,
  withFate,
} from './outcome.ts'
import { payOnce } from './payOnce.ts'
import type { Deal } from './terms.ts'

export interface JobStep<Landed = unknown> {
  /** In the person's language: "Allow the exchange to take 50 USDC". */
  readonly label: string
  /** Throws while an earlier one may land. Asked before any step ahead of it is paid for, too. */
  readonly ready?: () => Promise<unknown>
  /**
   * Sends one transaction through a pipeline, or answers `undefined` when there is nothing to do. It may throw only
   * before anything has left. `earlier` has one entry per earlier step, `undefined` for a skipped one.
   */
  readonly send: (
    onProgress: OnProgress,
    earlier: readonly (Done<Landed> | undefined)[],
  ) => Promise<Outcome<Landed> | undefined>
  /** Where the money is if the job stops after this step: "Your 0.2 ETH is wrapped, and still in your wallet." */
  readonly leaves?: string | undefined
  /** Running it again after it has landed changes nothing, as with an approval. */
  readonly idempotent?: boolean
}

export interface JobDone<Landed = unknown> {
  readonly is: 'done'
  /** The hash of the last transaction; `undefined` when no step had anything to do. */
  readonly hash: string | undefined
  readonly steps: readonly (Done<Landed> | undefined)[]
  /** How the last transaction kept its terms. */
  readonly deal?: Deal | undefined
}

/** "unsent" and "reverted" mean that no step has landed. */
export type JobOutcome<Landed = unknown> =
  | JobDone<Landed>
  | Unsent
  | Reverted
  | Unsure<JobOutcome<Landed>>
  | PartlyDone<JobOutcome<Landed>>

export interface JobOptions {
  /** What the person confirmed: it is run once, however often it is asked for. */
  readonly intent?: object | undefined
  readonly onProgress?: OnProgress | undefined
}

/** Runs transactions of any chain one after another, and never one that has landed a second time. Never throws. */
export function runJob<Landed>(
  steps: readonly JobStep<Landed>[],
  { intent, onProgress }: JobOptions = {},
): Promise<JobOutcome<Landed>> {
  return payOnce(intent, () => runFrom({ steps, finished: [], onProgress }))
}

interface Run<Landed> {
  readonly steps: readonly JobStep<Landed>[]
  readonly finished: readonly (Done<Landed> | undefined)[]
  readonly onProgress: OnProgress | undefined
}

async function runFrom<Landed>(run: Run<Landed>): Promise<JobOutcome<Landed>> {
  const { steps, finished, onProgress } = run
  const step = steps[finished.length]
  if (!step) return ended(run)
  const isLast = finished.length === steps.length - 1
  show(run, 'running')
  let outcome: Outcome<Landed> | undefined
  try {
    // Screens may be left once `recorded` is reported. Before the last step, the rest would then be signed unseen.
    const forward: OnProgress = ({ recorded, ...progress }) =>
      report(onProgress, { ...progress, ...(isLast && recorded && { recorded }) })
    for (const { ready } of steps.slice(finished.length)) await ready?.()
    outcome = await step.send(forward, finished)
  } catch (error) {
    outcome = unsent(error)
  }
  return outcome === undefined || outcome.is === 'done'
    ? runFrom({ ...run, finished: [...finished, outcome] })
    : stopped(run, outcome)
}

function ended<Landed>(run: Run<Landed>): JobDone<Landed> {
  show(run, 'waiting')
  const last = run.finished.findLast(Boolean)
  return { is: 'done', hash: last?.hash, steps: run.finished, ...(last?.deal && { deal: last.deal }) }
}

function stopped<Landed>(
  run: Run<Landed>,
  outcome: Unsent | Reverted | Unsure<Settled<Landed>>,
): JobOutcome<Landed> {
  show(run, outcome.is === 'unsure' ? 'unsure' : 'failed', 'hash' in outcome ? outcome.hash : undefined)
  if (outcome.is !== 'unsure') return partlyDone(run, outcome.error) ?? outcome
  // One answer for all who ask: two partial outcomes could each be resumed.
  let settled: JobOutcome<Landed> | undefined
  const checkStatus = async () => {
    const later = settled ? undefined : await outcome.checkStatus()
    if (later) settled ??= later.is === 'done' ? afterLateStep(run, later) : stopped(run, later)
    return settled
  }
  return { ...outcome, checkStatus }
}

/** The person may have stopped watching, so the next step waits for `resume`. */
function afterLateStep<Landed>(run: Run<Landed>, done: Done<Landed>): JobOutcome<Landed> {
  const next = { ...run, finished: [...run.finished, done] }
  if (next.finished.length === run.steps.length) return ended(next)
  show(next, 'waiting')
  return partlyDone(next, new JobPausedError()) ?? ended(next)
}

/** Nothing failed: a step landed after the job had stopped waiting for it. */
export class JobPausedError extends Error {
  override readonly name = 'JobPausedError'
}

function partlyDone<Landed>(run: Run<Landed>, error: Error): PartlyDone<JobOutcome<Landed>> | undefined {
  const landed = run.steps.filter((_, at) => run.finished[at])
  const hash = run.finished.findLast(Boolean)?.hash
  if (hash === undefined) return undefined
  let resumed: Promise<JobOutcome<Landed>> | undefined
  return {
    is: 'partial',
    hash,
    error: withFate(error, 'partial'),
    leaves: landed.findLast(({ leaves }) => leaves)?.leaves,
    canStartOver: landed.every(({ idempotent }) => idempotent),
    resume: (onProgress) => (resumed ??= runFrom({ ...run, onProgress })),
  }
}

function show<Landed>(
  { steps, finished, onProgress }: Run<Landed>,
  current: StepProgress['state'],
  hash?: string,
) {
  const job = steps.map(({ label }, at): StepProgress => {
    if (at === finished.length) return { label, state: current, ...(hash !== undefined && { hash }) }
    if (at > finished.length) return { label, state: 'waiting' }
    const done = finished[at]
    return done ? { label, state: 'done', hash: done.hash } : { label, state: 'skipped' }
  })
  report(onProgress, { job })
}
