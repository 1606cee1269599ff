import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { type OnProgress, type Outcome, type Progress, report, unsent } from '#lib/outcome.ts'
import type { RouteLeg, RouteRun } from '#swap/core/routeRun.ts'

export interface RunListeners {
  /** Gets the run after every change, for `RouteProgress`. */
  readonly onUpdate?: ((run: RouteRun) => void) | undefined
  readonly onProgress?: OnProgress | undefined
}

/** Sends one transaction through a pipeline; `undefined` when there is nothing to do. May throw only before signing. */
type SendLeg<Ended> = (onProgress: OnProgress, note: (text: string) => void) => Promise<Ended>

/** What a leg shows for an outcome. */
type LegEnding = (outcome: Outcome) => Partial<RouteLeg>

/** The payment itself is kept by the pipeline that sends it. */
export class RunLog {
  run: RouteRun
  readonly chain: ChainDescriptor
  readonly #listeners: RunListeners

  constructor(chain: ChainDescriptor, provider: string, listeners: RunListeners) {
    this.run = { provider, legs: [] }
    this.chain = chain
    this.#listeners = listeners
  }

  update(change: Partial<RouteRun>): void {
    this.run = { ...this.run, ...change }
    try {
      this.#listeners.onUpdate?.(this.run)
    } catch (error) {
      console.error(error)
    }
  }

  /** Names the legs that come next, so that a screen has them all from the start. What else was planned is dropped. */
  plan(...labels: readonly string[]): void {
    const begun = this.run.legs.filter(({ status }) => status !== 'pending')
    this.update({ legs: [...begun, ...labels.map((label) => ({ label, status: 'pending' }) as const)] })
  }

  /** Begins the next planned leg, and gives back its place. */
  begin(fields: Partial<RouteLeg>): number {
    const at = this.run.legs.findIndex(({ status }) => status === 'pending')
    this.#change(at, fields)
    return at
  }

  #change(at: number, fields: Partial<RouteLeg>): void {
    this.update({ legs: this.run.legs.map((leg, index) => (index === at ? { ...leg, ...fields } : leg)) })
  }

  /** Runs the next planned leg to its end. An unsure one is brought up to date by the outcome's `checkStatus`. */
  send(send: SendLeg<Outcome>, ending?: LegEnding): Promise<Outcome>
  send(send: SendLeg<Outcome | undefined>): Promise<Outcome | undefined>
  async send(
    send: SendLeg<Outcome | undefined>,
    ending: LegEnding = () => ({}),
  ): Promise<Outcome | undefined> {
    const at = this.begin({ status: 'signing' })
    const change = (fields: Partial<RouteLeg>) => this.#change(at, fields)
    const end = (outcome: Outcome) => change({ ...this.#fieldsOf(outcome), ...ending(outcome) })
    // Without `landed`, since a screen would take an approval for a part of the swap.
    const onProgress = ({ landed: _, ...progress }: Progress) => {
      const { step, hash } = progress
      if (hash) change({ status: step === 'waiting' ? 'confirming' : 'broadcasting', ...this.#linkTo(hash) })
      report(this.#listeners.onProgress, progress)
    }

    const outcome = await send(onProgress, (note) => change({ note })).catch(unsent)
    if (outcome) end(outcome)
    else change({ status: 'done' })
    if (outcome?.is !== 'unsure') return outcome
    const checkStatus = async () => {
      const later = await outcome.checkStatus()
      if (later) end(later)
      return later
    }
    return { ...outcome, checkStatus }
  }

  /** The error as a sentence of our own. */
  explain(error: unknown): string {
    return humanizeError(error, { gas: this.chain.gasToken.symbol })
  }

  #fieldsOf(outcome: Outcome): Partial<RouteLeg> {
    return {
      status: outcome.is === 'done' ? 'done' : 'error',
      error: outcome.is === 'done' ? undefined : this.explain(outcome.error),
      unconfirmed: outcome.is === 'unsure' || undefined,
      ...(outcome.is === 'unsent' ? { hash: undefined, explorer: undefined } : this.#linkTo(outcome.hash)),
    }
  }

  #linkTo(hash: string) {
    return { hash, explorer: transactionPage(this.chain.id, hash) }
  }
}
