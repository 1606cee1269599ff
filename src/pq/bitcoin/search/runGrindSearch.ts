// Looks for the nonce and the locktime that let a planned spend be signed. The page tries locktimes by the million with a
// coarse filter; what passes it the key ring checks exactly. A GPU that hangs, a worker that dies or a phone that sleeps costs
// time, never a locktime: what was not finished is tried again.

import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import {
  MAX_CHECKED_CANDIDATES,
  SEARCH_LOCKTIME_BASE,
  SEARCH_LOCKTIME_SPAN,
  SEARCH_MAX_NONCE,
} from '#core/pq/bitcoin/search/searchSpace.ts'
import type { PqbtcPlanRef } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import { UserError } from '#lib/UserError.ts'

import type { GrindBackend } from './GrindBackend.ts'
import type { GrindProgress, GrindResult } from './GrindProgress.ts'
import { PqbtcCancelled } from './PqbtcCancelled.ts'
import { RateWindow } from './RateWindow.ts'
import { searchEstimate } from './searchEstimate.ts'

export type GrindReport = Omit<GrindProgress, 'label' | 'hidden'>

export interface GrindSearchOptions {
  expectedTries: number
  /** Its abort cancels the search. */
  signal: AbortSignal
  startNonce?: number
  /** A nonce is searched through; this one comes next. */
  onNonce?: (next: number) => void
  onBackend?: (backend: GrindBackend, reason: 'start' | 'restart' | 'fallback') => void
  onProgress?: (report: GrindReport) => void
  /** What takes over when the first one keeps failing. */
  fallback?: () => Promise<GrindBackend>
  maxRestarts?: number
  /** How long one run may take. */
  watchdogMs?: number
}

interface Range {
  from: number
  count: number
}

const WATCHDOG_MS = { webgpu: 45_000, cpu: 120_000 }

export async function runGrindSearch(
  vault: Pick<PqbtcVaultHandle, 'job' | 'check'>,
  ref: PqbtcPlanRef,
  backend: GrindBackend,
  options: GrindSearchOptions,
): Promise<GrindResult> {
  const search = new GrindSearch(vault, ref, backend, options)
  return search.run()
}

class GrindSearch {
  readonly #vault: Pick<PqbtcVaultHandle, 'job' | 'check'>
  readonly #ref: PqbtcPlanRef
  readonly #options: GrindSearchOptions
  readonly #start = performance.now()
  readonly #rate = new RateWindow(this.#start)
  #backend: GrindBackend
  #fallback: GrindSearchOptions['fallback']
  #nonce = 0
  #tries = 0
  #candidates = 0
  #restarts = 0
  /** Since a run last succeeded. */
  #failedWaves = 0

  constructor(
    vault: Pick<PqbtcVaultHandle, 'job' | 'check'>,
    ref: PqbtcPlanRef,
    backend: GrindBackend,
    options: GrindSearchOptions,
  ) {
    this.#vault = vault
    this.#ref = ref
    this.#backend = backend
    this.#options = options
    this.#fallback = options.fallback
  }

  async run(): Promise<GrindResult> {
    const { startNonce = 1, onNonce, onBackend } = this.#options
    onBackend?.(this.#backend, 'start')
    for (this.#nonce = startNonce; this.#nonce <= SEARCH_MAX_NONCE; this.#nonce++) {
      this.#assertWanted()
      const locktime = await this.#searchNonce(await this.#vault.job(this.#ref, this.#nonce))
      if (locktime !== undefined) {
        return {
          nonce: this.#nonce,
          locktime,
          tries: this.#tries,
          seconds: this.#seconds(),
          candidates: this.#candidates,
          restarts: this.#restarts,
          backend: this.#backend.kind,
        }
      }
      onNonce?.(this.#nonce + 1)
    }
    throw new UserError('The search space is exhausted.')
  }

  /** Wave after wave, until the locktimes are through or one solves the spend. */
  async #searchNonce(job: GrindJob): Promise<number | undefined> {
    const ranges = new Ranges()
    while (!ranges.isEmpty()) {
      const wave = new Wave(this.#options.signal)
      const lanes = Array.from({ length: this.#backend.parallel }, () => this.#lane(job, ranges, wave))
      await Promise.all(lanes)
      wave.end()
      this.#assertWanted()
      if (wave.solution !== undefined) return wave.solution
      if (wave.refusal) throw wave.refusal
      if (wave.failure) await this.#recover(wave.failure)
    }
    return undefined
  }

  async #lane(job: GrindJob, ranges: Ranges, wave: Wave): Promise<void> {
    while (wave.goesOn()) {
      const range = ranges.next(this.#backend.chunkSize)
      if (!range) return
      let hits: number[]
      try {
        hits = await this.#runWatched(job, range, wave.signal)
      } catch (error) {
        ranges.giveBack(range)
        wave.fail(error)
        return
      }
      if (!wave.goesOn()) {
        ranges.giveBack(range)
        return
      }
      this.#failedWaves = 0
      await this.#checkHits(hits, range, wave)
    }
  }

  /** Goes through all hits even when another lane fails: their range is not tried again. */
  async #checkHits(hits: readonly number[], { from, count }: Range, wave: Wave): Promise<void> {
    this.#candidates += hits.length
    for (let at = 0; at < hits.length; at += MAX_CHECKED_CANDIDATES) {
      const locktime = await this.#vault
        .check(this.#ref, this.#nonce, hits.slice(at, at + MAX_CHECKED_CANDIDATES))
        // The key ring refuses the candidates whichever device finds them, so don't start over on another.
        .catch((error: unknown) => wave.refuse(error))
      if (wave.isDecided() || this.#options.signal.aborted) return
      if (typeof locktime !== 'number') continue
      this.#tries += locktime - from + 1
      wave.solve(locktime)
      return
    }
    this.#tries += count
    this.#report()
  }

  /** A run that fails, takes too long or is not wanted any more gives its range up. */
  #runWatched(job: GrindJob, { from, count }: Range, signal: AbortSignal): Promise<number[]> {
    const { kind, runner } = this.#backend
    const limit = this.#options.watchdogMs ?? WATCHDOG_MS[kind]
    return new Promise((resolve, reject) => {
      const stall = () => reject(new GrindStall())
      const timer = setTimeout(stall, limit)
      signal.addEventListener('abort', stall)
      const settled = () => {
        clearTimeout(timer)
        signal.removeEventListener('abort', stall)
      }
      runner(job, from, count, signal).finally(settled).then(resolve, reject)
    })
  }

  async #recover(failure: Error): Promise<void> {
    const { maxRestarts = 3, onBackend } = this.#options
    this.#restarts += 1
    this.#failedWaves += 1
    if (this.#failedWaves <= maxRestarts) {
      await this.#backend.restart()
      onBackend?.(this.#backend, 'restart')
    } else if (this.#fallback) {
      const former = this.#backend
      this.#backend = await this.#fallback()
      this.#fallback = undefined
      former.destroy()
      this.#failedWaves = 0
      onBackend?.(this.#backend, 'fallback')
    } else if (failure instanceof GrindStall) {
      throw new UserError('The search stopped making progress on this device.')
    } else {
      throw failure
    }
    this.#rate.restart(performance.now(), this.#tries)
  }

  #assertWanted(): void {
    if (this.#options.signal.aborted) throw new PqbtcCancelled()
  }

  #report(): void {
    const { expectedTries, onProgress } = this.#options
    const rate = this.#rate.add(performance.now(), this.#tries)
    onProgress?.({
      tries: this.#tries,
      expectedTries,
      rate,
      elapsed: this.#seconds(),
      remaining: searchEstimate(expectedTries, rate),
      nonce: this.#nonce,
      candidates: this.#candidates,
      restarts: this.#restarts,
      backend: this.#backend.kind,
    })
  }

  #seconds(): number {
    return (performance.now() - this.#start) / 1000
  }
}

/** A run took too long or was stopped. It says nothing about why. */
class GrindStall extends Error {}

/** The locktimes of one nonce that are still to be tried. */
class Ranges {
  #offset = 0
  readonly #returned: Range[] = []

  isEmpty(): boolean {
    return this.#offset >= SEARCH_LOCKTIME_SPAN && this.#returned.length === 0
  }

  next(chunkSize: number): Range | undefined {
    const returned = this.#returned.pop()
    if (returned) return returned
    if (this.#offset >= SEARCH_LOCKTIME_SPAN) return undefined
    const from = SEARCH_LOCKTIME_BASE + this.#offset
    const count = Math.min(chunkSize, SEARCH_LOCKTIME_SPAN - this.#offset)
    this.#offset += count
    return { from, count }
  }

  giveBack(range: Range): void {
    this.#returned.push(range)
  }
}

/** All lanes of a backend, until one of them ends it for the others. */
class Wave {
  readonly #stop = new AbortController()
  readonly signal: AbortSignal
  solution: number | undefined
  failure: Error | undefined
  /** The key ring's. */
  refusal: Error | undefined

  constructor(search: AbortSignal) {
    this.signal = AbortSignal.any([this.#stop.signal, search])
  }

  goesOn(): boolean {
    return !this.signal.aborted
  }

  solve(locktime: number): void {
    this.solution = locktime
    this.end()
  }

  /** Ending a wave makes its other runs fail as well, so only the first failure counts. */
  fail(error: unknown): void {
    if (this.goesOn()) this.failure = asError(error)
    this.end()
  }

  refuse(error: unknown): void {
    if (!this.isDecided()) this.refusal = asError(error)
    this.end()
  }

  isDecided(): boolean {
    return this.solution !== undefined || this.refusal !== undefined
  }

  end(): void {
    this.#stop.abort()
  }
}

function asError(error: unknown): Error {
  return error instanceof Error ? error : new Error(String(error))
}
