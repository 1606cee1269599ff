// The stages of everything that a person confirms: form → quote → review → working → one of four endings.

/** An expected "no": a sentence for the person, and nothing has happened. */
export class Declined {
  readonly why: string

  constructor(why: string) {
    this.why = why
  }
}

/** `Plan` is what the person confirms, `Result` what came of it. */
export type Flow<Plan, Result> =
  | { at: 'writing'; problem?: string }
  | { at: 'quoting' }
  /** The earlier plan stays in sight while a fresh one is on its way. */
  | { at: 'requoting'; plan: Plan }
  | { at: 'reviewing'; plan: Plan; problem?: string; old?: true }
  | { at: 'working'; plan: Plan; doing?: string; hash?: string }
  | { at: 'ended'; plan: Plan; ending: Ending<Result>; hash?: string }

export type Ending<Result> =
  | { is: 'done'; result: Result }
  /** Surely not sent: the money is where it was. */
  | { is: 'unsent'; why: string }
  /** On chain, but refused there: only the fee is gone. */
  | { is: 'reverted'; why?: string; hash?: string }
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
      if (flow.at === 'writing') return { at: 'quoting' }
      return flow.at === 'reviewing' || mayRepeat(flow) ? { at: 'requoting', plan: flow.plan } : flow
    case 'planned':
      return isAsking(flow) ? { at: 'reviewing', plan: event.plan } : flow
    case 'declined':
      if (isAsking(flow)) return { at: 'writing', problem: event.why }
      return flow.at === 'working' ? { at: 'reviewing', plan: flow.plan, problem: event.why } : flow
    case 'aged':
      return flow.at === 'reviewing' ? { ...flow, old: true } : flow
    case 'confirmed':
      return flow.at === 'reviewing' && !flow.old ? { at: 'working', plan: flow.plan } : flow
    case 'told':
      return flow.at === 'working' ? { ...flow, ...told(event) } : flow
    case 'ended':
      return flow.at === 'working' || isUnsure(flow) ? { ...ended(flow), ending: event.ending } : flow
    case 'left':
      return isAsking(flow) || flow.at === 'reviewing' || mayRepeat(flow) ? { at: 'writing' } : flow
  }
}

function ended<Plan>({ plan, hash }: { plan: Plan; hash?: string }) {
  return { at: 'ended', plan, ...(hash !== undefined && { hash }) } as const
}

function told({ doing, hash }: { doing?: string; hash?: string }) {
  return { ...(doing !== undefined && { doing }), ...(hash !== undefined && { hash }) }
}

const isAsking = ({ at }: Flow<unknown, unknown>) => at === 'quoting' || at === 'requoting'

/** Only what surely had no effect may be done again. */
function mayRepeat<Plan, Result>(
  flow: Flow<Plan, Result>,
): flow is Extract<Flow<Plan, Result>, { at: 'ended' }> {
  return flow.at === 'ended' && (flow.ending.is === 'unsent' || flow.ending.is === 'reverted')
}

export function isUnsure<Plan, Result>(
  flow: Flow<Plan, Result>,
): flow is Extract<Flow<Plan, Result>, { at: 'ended' }> & { ending: { is: 'unsure' } } {
  return flow.at === 'ended' && flow.ending.is === 'unsure'
}
