// The road of everything that a person confirms: form → quote → review → working → one of four endings.

/** An expected "no": a sentence for the person, and nothing has happened. */
export class No {
  readonly why: string

  constructor(why: string) {
    this.why = why
  }
}

/** `Plan` is what the person confirms, `Result` what came of it. */
export type Flow<Plan, Result> =
  | { at: 'writing'; problem?: string }
  | { at: 'quoting' }
  | { at: 'reviewing'; plan: Plan; problem?: string; old?: true }
  | { at: 'working'; plan: Plan; doing?: string; hash?: string }
  | { at: 'ended'; plan: Plan; ending: Ending<Result> }

export type Ending<Result> =
  | { is: 'done'; result: Result }
  /** Surely not sent: the money is where it was. */
  | { is: 'unsent'; why: string }
  /** On chain, but refused there: only the fee is gone. */
  | { is: 'refused'; why?: string; hash?: string }
  /** May have landed. It is never done again, only looked for. */
  | { is: 'unsure'; hash?: string; sinceMs: number }

export type FlowEvent<Plan, Result> =
  | { is: 'asked' }
  | { is: 'planned'; plan: Plan }
  | { is: 'declined'; why: string }
  | { is: 'aged' }
  | { is: 'confirmed' }
  | { is: 'told'; doing?: string; hash?: string }
  | { is: 'ended'; ending: Ending<Result> }
  | { is: 'left' }

/** The allowed moves. An event that doesn't fit the moment changes nothing and gives back the same flow. */
export function step<Plan, Result>(
  flow: Flow<Plan, Result>,
  event: FlowEvent<Plan, Result>,
): Flow<Plan, Result> {
  switch (event.is) {
    case 'asked':
      return mayAsk(flow) ? { at: 'quoting' } : flow
    case 'planned':
      return flow.at === 'quoting' ? { at: 'reviewing', plan: event.plan } : flow
    case 'declined':
      if (flow.at === 'quoting') return { at: 'writing', problem: event.why }
      return flow.at === 'working' ? { at: 'reviewing', plan: flow.plan, problem: event.why } : flow
    case 'aged':
      return flow.at === 'reviewing' ? { ...flow, old: true } : flow
    case 'confirmed':
      return flow.at === 'reviewing' && !flow.old ? { at: 'working', plan: flow.plan } : flow
    case 'told':
      return flow.at === 'working' ? { ...flow, ...told(event) } : flow
    case 'ended':
      return flow.at === 'working' || isUnsure(flow)
        ? { at: 'ended', plan: flow.plan, ending: event.ending }
        : flow
    case 'left':
      return flow.at === 'quoting' || flow.at === 'reviewing' || mayRepeat(flow) ? { at: 'writing' } : flow
  }
}

function told({ doing, hash }: { doing?: string; hash?: string }) {
  return { ...(doing !== undefined && { doing }), ...(hash !== undefined && { hash }) }
}

function mayAsk(flow: Flow<unknown, unknown>): boolean {
  return flow.at === 'writing' || flow.at === 'reviewing' || mayRepeat(flow)
}

/** Only what surely had no effect may be done again. */
function mayRepeat(flow: Flow<unknown, unknown>): boolean {
  return flow.at === 'ended' && (flow.ending.is === 'unsent' || flow.ending.is === 'refused')
}

export function isUnsure<Plan, Result>(
  flow: Flow<Plan, Result>,
): flow is Flow<Plan, Result> & { at: 'ended'; ending: { is: 'unsure' } } {
  return flow.at === 'ended' && flow.ending.is === 'unsure'
}
