import { silentLast } from '#lib/endpoints.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { sendingT as t } from './texts.ts'

/** How much later than the first a node may answer: a silent one would hold up every payment. */
const LATER_MS = 5000
/** Time for one that lags, before it is asked again. */
const LAG_MS = 1500

/**
 * For a fact that decides whose money goes where, as a name's address or a recipient's keys: the first answer that two nodes
 * give, without those that have stopped. "Has none" (null) is an answer too. One that differs is asked again, since it may only lag; a single node is believed
 * only where no other answers within `laterMs`.
 */
export async function agreedAnswer<Answer>(
  nodes: readonly string[],
  read: (node: string) => Promise<Answer | null>,
  isSame: (one: Answer, other: Answer) => boolean = Object.is,
  laterMs = LATER_MS,
): Promise<Answer | null> {
  const isEqual = (one: Answer | null, other: Answer | null) =>
    one === null || other === null ? one === other : isSame(one, other)
  const first = await askAll(silentLast(nodes), read, isEqual, laterMs)
  if ('agreed' in first) return first.agreed
  await pause(LAG_MS)
  const second = await askAll(silentLast(nodes), read, isEqual, laterMs)
  if ('agreed' in second) return second.agreed
  throw new UserError(t('nodesDisagree'), { code: 'nodes-disagree' })
}

/** For a payment that one node calls failed: it would be made again, so another node has to say the same. */
export async function agreedFailure<State extends { readonly is: string }>(
  failed: State,
  nodes: readonly string[],
  read: (node: string) => Promise<State>,
): Promise<State> {
  return (await agreedAnswer(nodes, read, (one, other) => one.is === other.is)) ?? failed
}

/** Public nodes drop their blocks after some hours. From then on they call unknown what has landed, too. */
export const REMEMBERED_MS = 3_600_000

/** The states in which a node doesn't have the payment. */
const UNKNOWN: readonly string[] = ['expired', 'missing', 'open']

/** For a payment that one node calls expired: it would be made again, so any node that knows it is believed instead. */
export async function agreedExpiry<State extends { readonly is: string }>(
  expired: State,
  nodes: readonly string[],
  read: (node: string) => Promise<State>,
): Promise<State> {
  const known: State[] = []
  const asked = nodes.map(async (node) => {
    const state = await read(node)
    if (!UNKNOWN.includes(state.is)) known.push(state)
  })
  await Promise.any(asked).catch(() => undefined)
  if (known.length === 0) await withTimeout(Promise.allSettled(asked), LATER_MS)
  return known[0] ?? expired
}

type Heard<Answer> = { readonly agreed: Answer | null } | { readonly is: 'split' }

/** Rejects with a node's error when none answers. */
async function askAll<Answer>(
  nodes: readonly string[],
  read: (node: string) => Promise<Answer | null>,
  isEqual: (one: Answer | null, other: Answer | null) => boolean,
  laterMs: number,
): Promise<Heard<Answer>> {
  const heard: (Answer | null)[] = []
  return new Promise((resolve, reject) => {
    const asked = nodes.map(async (node) => {
      const answer = await read(node)
      if (heard.some((one) => isEqual(one, answer))) resolve({ agreed: answer })
      heard.push(answer)
    })
    const end = () => resolve(heard.length === 1 ? { agreed: heard[0] ?? null } : { is: 'split' })
    Promise.any(asked)
      .then(() => withTimeout(Promise.allSettled(asked), laterMs))
      .then(end, (error: unknown) => reject(error instanceof AggregateError ? error.errors[0] : error))
  })
}
